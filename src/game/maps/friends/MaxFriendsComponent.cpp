#include "game/maps/friends/MaxFriendsComponent.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/logins/FBTag.h"
#include "game/maps/friends/FriendProfileContainer.h"

namespace Corvex {

using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(MaxFriendsComponent)

void MaxFriendsComponent::Describe(Engine::Fields& fields) { AUTHORED(fields, maxCount, side, arrow); }

void MaxFriendsComponent::SetSide(Side newSide) {
    side = newSide;
    UpdateVisibility();
}

// Adds a friend to a row of friends on the map. The row is sorted by the levels that they have reached. Call UpdateVisibility()
// after this: it shows the friend, who fades in at their new place.
void MaxFriendsComponent::Add(Engine::Transform& friendTag) {
    friendTag.GetObject().SetActive(false);
    friendTag.SetParent(&GetTransform(), /*keepWorldPlace=*/false);
    auto tags = GetObject().GetComponentsInChildren<FBTag>(/*withInactive=*/true);
    std::ranges::sort(tags, {}, [](const auto& tag) {
        const FBUser& user = *tag->GetConnectedUser();
        return std::pair(user.GetCurrentLevel(), user.facebookId);
    });
    for (const auto& tag : tags) tag->GetTransform().SetAsLastSibling();
}

// The player's friends stand in a row on the map. Places them with the current spacing. If there are too many, hides the last ones.
// An arrow at the end shows in which direction a tap moves the row.
void MaxFriendsComponent::UpdateVisibility() {
    const float direction = side == Side::Left ? -1.0f : 1.0f;
    const bool hasRoomForNames = spacing == wideSpacing;   // false while the row is folded, or still spreading out
    friendCount = 0;
    for (const auto& tag : GetObject().GetComponentsInChildren<FriendProfileContainer>(/*withInactive=*/true)) {
        tag->GetTransform().SetAnchoredPosition({direction * spacing * static_cast<float>(friendCount), 0});
        tag->GetObject().SetActive(friendCount < maxCount);
        tag->SetNameShown(hasRoomForNames);
        ++friendCount;
    }
    const bool hasSeveralFriends = IsPile();
    arrow->GetObject().SetActive(hasSeveralFriends);   // a single friend can't be spread out
    const int visibleCount = std::min(friendCount, maxCount);
    constexpr float halfTagWidth = 46;
    arrow->SetAnchoredPosition({direction * (spacing * static_cast<float>(visibleCount - 1) + halfTagWidth), 0});
    arrow->SetLocalScale({isSpreadOut ? direction : -direction, 1, 1});   // its picture points to the left, and -1 mirrors it
}

void MaxFriendsComponent::SetSpacing(float newSpacing) {
    spacing = newSpacing;
    UpdateVisibility();
}

// The player's friends stand in a row on the map. They overlap until a tap spreads them out.
void MaxFriendsComponent::SetSpreadOut(bool isWanted) {
    constexpr double seconds = 0.3;
    isSpreadOut = isWanted;
    spreading.Stop();   // an earlier call may still be moving the friends
    const CommandLibrary::Ref<float> animatedSpacing(Engine::Handle(this), &MaxFriendsComponent::GetSpacing,
                                                     &MaxFriendsComponent::SetSpacing);
    const float newSpacing = isWanted ? wideSpacing : overlappingSpacing;
    spreading = Commands::RunOn(Commands::ChangeTo(animatedSpacing, newSpacing, seconds, Ease::InOutSin()), *this);
}

// Lets the friends in this row overlap again, without an animation.
void MaxFriendsComponent::FoldInstantly() {
    spreading.Stop();
    isSpreadOut = false;
    if (spacing != overlappingSpacing) SetSpacing(overlappingSpacing);
}

}  // namespace Corvex
