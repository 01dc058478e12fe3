#include "game/backend/records/Profiles.h"

#include "engine/core/Encoding.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

namespace {

constexpr const char* guestName = "Guest";
constexpr int longestName = 15, cutTo = 14;

}  // namespace

std::string BaseProfile::ParseProfileName(const std::string& name) {
    const bool isGuest = name.empty() || name == guestName;
    std::string read = Engine::UnescapeUrl(isGuest ? Translate("profileName_guest") : name);
    read = read.substr(0, read.find("\u200B"));
    return Engine::CountUnits(read) > longestName ? Engine::CutUnits(read, cutTo) + "..." : read;
}

bool BaseProfile::IsDefault() const {
    return profileName == guestName && profilePictureSpriteId == 0 && profileBorderSpriteId == 0 && selectedTileSetId == 0;
}

std::string FacebookUserProfile::GetFacebookName() const {
    return facebook && !facebook->name.empty() ? Engine::UnescapeUrl(facebook->name) : GetProfileNameOrDefault();
}

bool IsMe(const std::string& userId) {
    const auto config = DataFramework::Find<GameConfigBehaviour>();
    const auto* document = config ? config->GetGameConfiguration() : nullptr;
    return document && userId == document->myLinkedCognitoId;
}

}  // namespace Corvex
