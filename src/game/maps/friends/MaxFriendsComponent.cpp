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

void MaxFriendsComponent::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, maxCount, side, arrow); }

void MaxFriendsComponent::SetSide(Side newSide) {
    side = newSide;
    UpdateVisibility();
}

// The player's friends stand in a row on the map, sorted by the levels that they have reached. Adds the picture of a friend to this
// row. The friend stays invisible until the caller calls UpdateVisibility(), and fades in then.
void MaxFriendsComponent::Add(Engine::Transform& picture) {
    picture.GetObject().SetActive(false);   // pictures fade in whenever they are activated
    picture.SetParent(&GetTransform(), /*keepWorldPlace=*/false);
    auto pictures = GetObject().GetComponentsInChildren<FBTag>(/*withInactive=*/true);
    std::ranges::sort(pictures, {}, [](const auto& each) {
        const FBUser& user = *each->GetConnectedUser();
        return std::pair(user.GetCurrentLevel(), user.facebookId);   // the ID keeps the order of friends at the same level
    });
    for (const auto& each : pictures) each->GetTransform().SetAsLastSibling();   // sorts the children of this row
}

// The player's friends stand in a row on the map. They overlap until a tap spreads out the row. Places their pictures with the
// current spacing, and hides the last ones if there are too many.
void MaxFriendsComponent::UpdateVisibility() {
    const float direction = side == Side::Left ? -1.0f : 1.0f;
    const bool hasRoomForNames = spacing == wideSpacing;   // false while the pictures overlap, and while they are moving
    friendCount = 0;
    for (const auto& picture : GetObject().GetComponentsInChildren<FriendProfileContainer>(/*withInactive=*/true)) {
        picture->GetTransform().SetAnchoredPosition({direction * spacing * static_cast<float>(friendCount), 0});
        picture->GetObject().SetActive(friendCount < maxCount);
        picture->SetNameShown(hasRoomForNames);
        ++friendCount;
    }
    UpdateArrow();   // the arrow at the end of the row shows that a tap spreads it out
}

// A tap spreads out the row of friends, so that they no longer overlap, or folds it again. An arrow at the end of the row shows in
// which direction the pictures are going to move.
void MaxFriendsComponent::UpdateArrow() {
    const bool canSpreadOut = friendCount > 1;
    arrow->GetObject().SetActive(canSpreadOut);
    const float direction = side == Side::Left ? -1.0f : 1.0f;
    constexpr float halfPictureWidth = 46;
    const int visibleCount = std::min(friendCount, maxCount);
    const float rowLength = spacing * static_cast<float>(visibleCount - 1) + halfPictureWidth;
    arrow->SetAnchoredPosition({direction * rowLength, 0});
    const bool isRowOnLeft = side == Side::Left;
    const bool pointsLeft = isSpreadOut ? !isRowOnLeft : isRowOnLeft;
    arrow->SetLocalScale({pointsLeft ? 1.0f : -1.0f, 1, 1});   // the arrow's picture points to the left, and -1 mirrors it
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
