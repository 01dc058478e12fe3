#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/Record.h"
#include "game/config/segmentation/Segmentable.h"

namespace Corvex {

// A text that the player has to accept. If `versionId` increases, they have to accept it again.
struct VersionedPolicyInfo {
    int versionId = -1;
    std::string url;
};

struct PolicyConfig {
    VersionedPolicyInfo privacy, tos, summary;
};

// A gift for players who open a link.
struct Deeplink {
    std::string id;
    std::optional<std::int64_t> expireTimestamp;
    std::string bundleId;
};

enum class SettingsKey { CommonLoggerSetting };

struct SegmentableSettings : Segmentable {
    SettingsKey settingKey = SettingsKey::CommonLoggerSetting;
    std::string data;

    FIELDS_AFTER(Segmentable, settingKey, data)
};

enum class ProfileSelectionContentType { Picture = 1, Frame, All };
enum class ProfileSelectionUnlockType { None, WorldProgress, LeagueProgress, BattlePassProgress };

// A picture or frame that players can choose for their profile.
struct ProfileSelectionData : Segmentable {
    ProfileSelectionContentType contentType = {};
    int contentValue = 0;
    ProfileSelectionUnlockType unlockType = ProfileSelectionUnlockType::None;
    int unlockValue = 0;
    int goldPrice = 0;   // 0 or less means free

    std::string GetId() const;   // for example "Picture_12"

    template <class Fields>
    void Describe(Fields&& fields) {
        Engine::ForEachField<Segmentable>(*this, fields);
        // In the configuration, these keys start with a capital letter, so the names of the fields can't be used.
        fields("ContentType", contentType);
        fields("ContentValue", contentValue);
        fields("UnlockType", unlockType);
        fields("UnlockValue", unlockValue);
        fields("GoldPrice", goldPrice);
    }
};

}  // namespace Corvex
