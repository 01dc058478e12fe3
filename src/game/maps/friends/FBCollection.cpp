#include "game/maps/friends/FBCollection.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/city/LevelButton.h"

namespace Corvex {

REGISTER_COMPONENT(FBCollection)

namespace {

// Height of the areas at the top and bottom of the map that buttons cover.
constexpr float hiddenAbove = 150, hiddenBelow = 330;

}  // namespace

void FBCollection::Describe(Engine::Fields& fields) { AUTHORED(fields, levelLayout); }

void FBCollection::Init(LevelMapBehaviour& map, Piles itsPiles, WorldLevelIndex level) {
    levelMap = &map;
    piles = std::move(itsPiles);
    index = level;
}

void FBCollection::AddFriend(const Engine::Handle<FBTag>& friendTag) {
    friends.push_back(friendTag);
    GetCurrentLayout().InstantFoldIn();
    GetCurrentLayout().Add(friendTag->GetTransform());
    UpdateVisibilities();
}

bool FBCollection::RemoveFriend(const std::string& facebookId) {
    GetCurrentLayout().InstantFoldIn();
    std::erase_if(friends, [&](const auto& tag) { return tag->GetConnectedUser()->facebookId == facebookId; });
    UpdateVisibilities();
    return friends.empty();
}

FBCollection::FBCollectionLevelPosition FBCollection::FindPosition() const {
    using enum FBCollectionLevelPosition;
    if (levelMap->IsEOC()) return Bottom;
    if (index.worldIndex != levelMap->GetCityId()) return index.worldIndex < levelMap->GetCityId() ? Bottom : Top;
    const auto button = levelMap->GetButton(index.levelIndex);
    if (!button) return None;
    const Engine::Rect view = levelMap->GetTransform().GetRect();
    const float y = levelMap->GetTransform().InverseTransformPoint(button->GetTransform().GetPosition()).y;
    if (y > view.GetMax().y - hiddenAbove) return Top;
    if (y < view.min.y + hiddenBelow) return Bottom;
    return button->GetTransform().GetLocalPosition().x > 0 ? Right : Left;
}

void FBCollection::UpdatePosition() {
    const FBCollectionLevelPosition newPosition = FindPosition();
    if (std::exchange(position, newPosition) == newPosition) return;
    UpdateLevelPosition();
    for (const auto& tag : friends) GetCurrentLayout().Add(tag->GetTransform());
    UpdateVisibilities();
}

void FBCollection::UpdateLevelPosition() {
    constexpr float besideButton = 66, belowItsMiddle = -38;
    const bool isOnRight = position == FBCollectionLevelPosition::Right, isOnLeft = position == FBCollectionLevelPosition::Left;
    levelLayout->GetObject().SetActive(isOnRight || isOnLeft);
    if (!isOnRight && !isOnLeft) return;
    GetTransform().SetPosition(levelMap->GetButton(index.levelIndex)->GetTransform().GetPosition());
    levelLayout->GetTransform().SetAnchoredPosition({isOnRight ? -besideButton : besideButton, belowItsMiddle});
    levelLayout->SetSide(isOnRight ? MaxFriendsComponent::Side::Left : MaxFriendsComponent::Side::Right);
}

MaxFriendsComponent& FBCollection::GetCurrentLayout() const {
    if (position == FBCollectionLevelPosition::Top) return *piles.top;
    return position == FBCollectionLevelPosition::Bottom ? *piles.bottom : *levelLayout;
}

void FBCollection::UpdateVisibilities() {
    for (const auto& layout : {levelLayout, piles.top, piles.bottom}) layout->UpdateVisibility();
}

}  // namespace Corvex
