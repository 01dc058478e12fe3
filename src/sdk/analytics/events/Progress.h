#pragma once

#include "sdk/analytics/EventTypes.h"
#include "sdk/analytics/events/AvroTypes.h"
#include "sdk/analytics/events/Common.h"
#include "sdk/analytics/events/PlayerState.h"
#include "sdk/analytics/events/Resources.h"

namespace vn::analytics::event {

struct GameProgress {
    static constexpr int schemaId = 1231;

    EventHeader header;
    TaskType taskType = {};
    std::optional<std::string> taskId;
    std::optional<GameTaskTimeline> timeline;
    std::optional<PlayerState> playerState;
    std::optional<UUID> preBalanceUUID;
};

struct GameTutorial {
    static constexpr int schemaId = 1233;

    EventHeader header;
    std::optional<bool> wasSkipped;
    std::string stepId;
    std::optional<std::int32_t> stepNum;
    std::optional<std::string> ftueVersion;
};

struct GameInteraction {
    static constexpr int schemaId = 1228;

    EventHeader header;
    std::string interactionType;
    std::string featureId;
    std::optional<PlayerState> playerState;
    std::optional<std::string> subFeatureId;
    std::optional<std::string> description;
};

struct GameLogin {
    static constexpr int schemaId = 1229;

    EventHeader header;
    std::string loginId;
};

struct GameRate {
    static constexpr int schemaId = 1232;

    EventHeader header;
    std::int32_t rating = 0;
    std::optional<std::string> triggerReason;
    std::optional<bool> sentToAppStore;
};

struct GameCustom {
    static constexpr int schemaId = 1227;

    EventHeader header;
    std::string eventName;
};

// The player's goods have changed.
struct ItemAction {
    static constexpr int schemaId = 1263;

    EventHeader header;
    Action action = {};
    std::optional<std::vector<BalanceChange>> itemDeltas;
    std::optional<PlayerState> playerState;
    std::optional<GameBalances> balances;
    std::optional<UUID> transactionUUID;
    std::optional<Identifier> senderId;
    std::optional<std::string> reasonForBonus;
    std::optional<std::string> productBundleId;
    std::optional<ExternalPurchaseServiceRecord> externalPurchaseService;
};

}  // namespace vn::analytics::event
