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

// Keeps the row sorted by level.
void MaxFriendsComponent::Add(Engine::Transform& friendTag) {
    friendTag.GetObject().SetActive(false);   // so that the friend fades in at the new place
    friendTag.SetParent(&GetTransform(), false);
    auto tags = GetObject().GetComponentsInChildren<FBTag>(true);
    std::ranges::sort(tags, {}, [](const auto& tag) {
        const FBUser& user = *tag->GetConnectedUser();
        return std::pair(user.GetProgressIndices(), user.facebookId);
    });
    for (const auto& tag : tags) tag->GetTransform().SetAsLastSibling();
}

void MaxFriendsComponent::UpdateVisibility() {
    const float direction = side == Side::Left ? -1.0f : 1.0f;
    friendCount = 0;
    for (const auto& tag : GetObject().GetComponentsInChildren<FriendProfileContainer>(true)) {
        tag->GetTransform().SetAnchoredPosition({direction * spacing * static_cast<float>(friendCount), 0});
        tag->GetObject().SetActive(friendCount++ < maxCount);
        tag->SetNameShown(spacing == openSpacing);
    }
    arrow->GetObject().SetActive(IsPile());
    const int shown = std::min(friendCount, maxCount);
    constexpr float halfATag = 46;
    arrow->SetAnchoredPosition({direction * (spacing * static_cast<float>(shown - 1) + halfATag), 0});
    arrow->SetLocalScale({isFoldedOut ? direction : -direction, 1, 1});
}

void MaxFriendsComponent::SetSpacing(float newSpacing) {
    spacing = newSpacing;
    UpdateVisibility();
}

void MaxFriendsComponent::SetFoldedOut(bool isOut) {
    isFoldedOut = isOut;
    unfolding.Stop();
    const CommandLibrary::Ref<float> shown(Engine::Handle(this), &MaxFriendsComponent::GetSpacing,
                                           &MaxFriendsComponent::SetSpacing);
    unfolding = Commands::RunOn(Commands::ChangeTo(shown, isOut ? openSpacing : closedSpacing, 0.3, Ease::InOutSin()), *this);
}

void MaxFriendsComponent::InstantFoldIn() {
    unfolding.Stop();
    isFoldedOut = false;
    if (spacing != closedSpacing) SetSpacing(closedSpacing);
}

}  // namespace Corvex
