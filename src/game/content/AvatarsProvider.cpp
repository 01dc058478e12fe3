#include "game/content/AvatarsProvider.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/platform/Resources.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/logins/FBHandler.h"

namespace Corvex {

using Engine::SpriteRef;

namespace {

template <class T>
bool IsValidIndex(int index, const std::vector<T>& list) {
    return index >= 0 && index < std::ssize(list);
}

// The sprite "avatars/7" has the id 7.
bool HasId(const SpriteRef& sprite, int id) {
    return sprite && sprite->name.substr(sprite->name.rfind('/') + 1) == std::to_string(id);
}

struct AvatarsFile {
    struct Group {
        int groupId = 0;
        std::vector<std::string> pictures;
    };
    std::string playerFBAvatar, defaultAvatar, defaultFrame;
    std::vector<std::string> playerFrames;
    std::vector<Group> avatars, badges;
};

SpriteRef Find(const std::string& name) { return name.empty() ? nullptr : Engine::Sprite::Find(name); }

// Returns the pictures of all groups in one list.
std::vector<AvatarsProvider::OrderedAvatar> FindPicturesOfGroups(const std::vector<AvatarsFile::Group>& groups) {
    std::vector<AvatarsProvider::OrderedAvatar> all;
    for (const auto& group : groups) {
        for (const std::string& picture : group.pictures) all.push_back({group.groupId, Find(picture)});
    }
    return all;
}

}  // namespace

bool AvatarsProvider::HasPlayerFrame(int id) const { return IsValidIndex(id, playerFrames); }

SpriteRef AvatarsProvider::GetPlayerFrame(int id) const {
    const auto frame = std::ranges::find_if(playerFrames, [id](const SpriteRef& each) { return HasId(each, id); });
    return frame != playerFrames.end() ? *frame : defaultFrame;
}

bool AvatarsProvider::HasPlayerAvatar(int id) const {
    return id == FacebookPlayerAvatarId ? FBHandler::IsLoggedIn() : IsValidIndex(id, orderedAvatars);
}

// Returns the picture that a player has chosen for their profile: one of the game's avatars, or their Facebook picture. Only the
// Facebook picture of this phone's player (`isOwn`) is known here. For all others, returns a placeholder.
SpriteRef AvatarsProvider::GetPlayerAvatar(int id, bool isOwn) const {
    if (id == FacebookPlayerAvatarId) {
        const bool canHavePhoto = isOwn && FBHandler::IsLoggedIn();
        const SpriteRef photo = canHavePhoto ? DataFramework::Get<FBHandler>()->GetMe().GetPicture() : nullptr;
        return photo ? photo : playerFBAvatar;   // the placeholder
    }
    const auto avatar = std::ranges::find_if(orderedAvatars, [id](const auto& each) { return HasId(each.sprite, id); });
    return avatar != orderedAvatars.end() ? avatar->sprite : defaultAvatar;
}

bool AvatarsProvider::HasClubBadge(int id) const { return IsValidIndex(id, orderedBadges); }

SpriteRef AvatarsProvider::GetClubBadge(int id) const {
    if (orderedBadges.empty()) return nullptr;
    return orderedBadges[std::clamp(id, 0, static_cast<int>(orderedBadges.size()) - 1)].sprite;
}

// Returns the pictures for a menu in which the player chooses an avatar or a club badge. Pictures of the same group are next to
// each other. Each entry also contains the picture's position in `avatars`, because the game saves this position for club badges.
std::vector<AvatarsProvider::Listed> AvatarsProvider::List(const std::vector<OrderedAvatar>& avatars) {
    std::vector<Listed> list;
    for (int i = 0; i < std::ssize(avatars); ++i) list.push_back({i, avatars[i].groupId, avatars[i].sprite});
    std::ranges::stable_sort(list, {}, &Listed::groupId);
    return list;
}

// Loads the pictures that players can choose for their profiles and clubs: avatars, the frames around them, and club badges.
AvatarsProvider LoadAvatars() {
    const auto text = Engine::Resources::ReadText("avatars.json");
    if (!text) throw Engine::JsonError("avatars.json is missing");
    const auto file = Engine::FromJson<AvatarsFile>(Engine::Json::parse(*text));
    AvatarsProvider provider{.playerFBAvatar = Find(file.playerFBAvatar),
                             .defaultAvatar = Find(file.defaultAvatar),
                             .defaultFrame = Find(file.defaultFrame),
                             .playerFrames = {},   // filled below
                             .orderedAvatars = FindPicturesOfGroups(file.avatars),
                             .orderedBadges = FindPicturesOfGroups(file.badges)};
    for (const std::string& frame : file.playerFrames) provider.playerFrames.push_back(Find(frame));   // frames have no groups
    return provider;
}

}  // namespace Corvex
