#include "game/backend/records/Profiles.h"

#include "engine/core/Encoding.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/extensions/Visible.h"

namespace Corvex {

namespace {

constexpr const char* guestName = "Guest";
constexpr int maxLength = 15, shortenedLength = 14;

std::string Shorten(const std::string& name) {
    return Engine::CountUtf16Units(name) > maxLength ? Extension::CutLetters(name, shortenedLength) + "..." : name;
}

}  // namespace

// Returns a player's name as others see it. Names are saved with the escapes of URLs. They can contain a zero-width space.
// Everything after it is hidden from all players.
std::string BaseProfile::ParseProfileName(const std::string& escapedName) {
    constexpr const char* zeroWidthSpace = "\u200B";
    std::string name = Engine::UnescapeUrl(escapedName);
    name = name.substr(0, name.find(zeroWidthSpace));
    const bool isGuest = escapedName == guestName || !Extension::IsVisible(name);
    return isGuest ? Translate("profileName_guest") : Shorten(name);
}

bool BaseProfile::IsDefault() const {
    return profileName == guestName && profilePictureSpriteId == 0 && profileBorderSpriteId == 0 && selectedTileSetId == 0;
}

std::string FacebookUserProfile::GetFacebookName() const {
    return facebook && !facebook->name.empty() ? Engine::UnescapeUrl(facebook->name) : GetProfileNameOrDefault();
}

bool IsMe(const std::string& userId) {
    const auto* document = FindConfiguration();
    return document && userId == document->myLinkedCognitoId;
}

}  // namespace Corvex
