#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Sprite.h"

namespace Corvex {

// Pictures of player avatars, frames and club badges, which assets/avatars.json lists. An avatar or a frame is found by the
// number in its file name, but a club badge by its position in the list.
//
//     DataFramework::Get<AddressableManager>()->GetBuiltInOrNewerAsset<AvatarsProviderAddressable>()->GetPlayerAvatar(id)
struct AvatarsProvider {
    static constexpr int FacebookPlayerAvatarId = -1;   // the player's Facebook picture

    struct OrderedAvatar {
        int groupId = 0;   // the group in which the picture is listed
        Engine::SpriteRef sprite;
    };
    struct Listed {
        int index;   // position in the list
        int groupId;
        Engine::SpriteRef sprite;
    };

    Engine::SpriteRef playerFBAvatar, defaultAvatar, defaultFrame;
    std::vector<Engine::SpriteRef> playerFrames;
    std::vector<OrderedAvatar> orderedAvatars, orderedBadges;

    bool HasPlayerFrame(int profileBorderSpriteId) const;
    Engine::SpriteRef GetPlayerFrame(int profileBorderSpriteId) const;   // the default frame if the id is unknown
    const std::vector<Engine::SpriteRef>& GetPlayerFrames() const { return playerFrames; }
    Engine::SpriteRef GetDefaultPlayerFrame() const { return defaultFrame; }

    bool HasPlayerAvatar(int avatarId) const;
    Engine::SpriteRef GetPlayerAvatar(int avatarId, bool isOwn = false) const;   // the default avatar if the id is unknown
    std::vector<Listed> GetPlayerAvatars() const { return List(orderedAvatars); }   // sorted by group
    Engine::SpriteRef GetDefaultPlayerAvatar() const { return defaultAvatar; }

    bool HasClubBadge(int badgeId) const;
    Engine::SpriteRef GetClubBadge(int badgeId) const;   // uses the nearest valid id
    std::vector<Listed> GetClubBadges() const { return List(orderedBadges); }

private:
    static std::vector<Listed> List(const std::vector<OrderedAvatar>& avatars);
};

AvatarsProvider LoadAvatars();

}  // namespace Corvex
