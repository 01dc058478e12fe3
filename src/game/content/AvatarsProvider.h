#pragma once

#include <string>
#include <vector>

#include "engine/graphics/Sprite.h"

namespace Corvex {

// The pictures by which players and clubs show themselves: assets/avatars.json lists them. That of an avatar or a frame
// bears its number as its name; club badges are found by their place in the list.
//
//     DataFramework::Get<AddressableManager>()->GetFallbackAsset<AvatarsProviderAddressable>()->GetPlayerAvatar(id)
struct AvatarsProvider {
    static constexpr int FacebookPlayerAvatarId = -1;   // the player's picture there

    struct OrderedAvatar {
        int groupId = 0;   // under which it is listed
        Engine::SpriteRef sprite;
    };
    struct Listed {
        int index;   // in the list
        int groupId;
        Engine::SpriteRef sprite;
    };

    Engine::SpriteRef playerFBAvatar, defaultAvatar, defaultFrame;
    std::vector<Engine::SpriteRef> playerFrames;
    std::vector<OrderedAvatar> ordererAvatars, ordererBadges;

    bool HasPlayerFrame(int profileBorderSpriteId) const;
    Engine::SpriteRef GetPlayerFrame(int profileBorderSpriteId) const;   // the default one if there is none
    const std::vector<Engine::SpriteRef>& GetPlayerFrames() const { return playerFrames; }
    Engine::SpriteRef GetDefaultPlayerFrame() const { return defaultFrame; }

    bool HasPlayerAvatar(int avatarId) const;
    Engine::SpriteRef GetPlayerAvatar(int avatarId, bool isOwn = false) const;
    std::vector<Listed> GetPlayerAvatars() const { return List(ordererAvatars); }   // by group
    Engine::SpriteRef GetDefaultPlayerAvatar() const { return defaultAvatar; }

    bool HasClubBadge(int badgeId) const;
    Engine::SpriteRef GetClubBadge(int badgeId) const;   // the nearest one there is
    std::vector<Listed> GetClubBadges() const { return List(ordererBadges); }

private:
    static std::vector<Listed> List(const std::vector<OrderedAvatar>& avatars);
};

AvatarsProvider LoadAvatars();

}  // namespace Corvex
