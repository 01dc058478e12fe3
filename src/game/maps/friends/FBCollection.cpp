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

// A collection contains the friends who have reached a certain level. They stand in a row beside the level's button, or in a row
// at the edge of the map while the button isn't visible.
void FBCollection::AddFriend(const Engine::Handle<FBTag>& friendPicture) {
    friends.push_back(friendPicture);
    MaxFriendsComponent& row = GetCurrentRow();
    row.FoldInstantly();   // the friends overlap again, until a tap spreads them out
    row.Add(friendPicture->GetTransform());
    ArrangeRows();
}

// A collection contains the friends who have reached a certain level. Returns true if no friends are left in it.
bool FBCollection::RemoveFriend(const std::string& facebookId) {
    GetCurrentRow().FoldInstantly();   // if a tap has spread out the friends' pictures, they overlap again
    std::erase_if(friends, [&](const auto& tag) { return tag->GetConnectedUser()->facebookId == facebookId; });
    ArrangeRows();
    return friends.empty();
}

// A collection contains the friends who have reached a certain level. Returns where that level is: in the left or right half of the
// map, or further up or down than the visible part.
FBCollection::FBCollectionLevelPosition FBCollection::FindPosition() const {
    using enum FBCollectionLevelPosition;
    if (levelMap->IsLanternFestival()) return Bottom;   // the festival comes after all levels
    if (index.worldIndex != levelMap->GetCityId()) return index.worldIndex < levelMap->GetCityId() ? Bottom : Top;
    const auto button = levelMap->GetButton(index.levelIndex);
    if (!button) return None;   // some versions of a city have fewer levels
    const Engine::Rect view = levelMap->GetTransform().GetRect();
    const float y = levelMap->GetTransform().InverseTransformPoint(button->GetTransform().GetPosition()).y;
    if (y > view.GetMax().y - hiddenAbove) return Top;
    if (y < view.min.y + hiddenBelow) return Bottom;
    return button->GetTransform().GetLocalPosition().x > 0 ? Right : Left;
}

// Friends stand in a row beside the button of their level, or in a row at the edge of the map while the button isn't visible. Moves
// them from one row to the other if the player has scrolled far enough.
void FBCollection::MoveToCurrentRow() {
    const FBCollectionLevelPosition newPosition = FindPosition();
    if (position == newPosition) return;
    position = newPosition;
    UpdateRowAtLevelButton();
    for (const auto& tag : friends) GetCurrentRow().Add(tag->GetTransform());
    ArrangeRows();
}

// Friends stand in a row beside the button of their level. Hides this row if the button isn't visible. Otherwise places it on the
// side towards the middle of the map. So if the button is in the right half of the map, the row is to the left of the button.
void FBCollection::UpdateRowAtLevelButton() {
    constexpr float besideButton = 66, belowButtonMiddle = -38;
    const bool isButtonOnRight = position == FBCollectionLevelPosition::Right;
    const bool isButtonVisible = isButtonOnRight || position == FBCollectionLevelPosition::Left;
    levelLayout->GetObject().SetActive(isButtonVisible);
    if (!isButtonVisible) return;
    GetTransform().SetPosition(levelMap->GetButton(index.levelIndex)->GetTransform().GetPosition());
    levelLayout->GetTransform().SetAnchoredPosition({isButtonOnRight ? -besideButton : besideButton, belowButtonMiddle});
    levelLayout->SetSide(isButtonOnRight ? MaxFriendsComponent::Side::Left : MaxFriendsComponent::Side::Right);
}

MaxFriendsComponent& FBCollection::GetCurrentRow() const {
    if (position == FBCollectionLevelPosition::Top) return *piles.top;
    return position == FBCollectionLevelPosition::Bottom ? *piles.bottom : *levelLayout;
}

void FBCollection::ArrangeRows() {
    for (const auto& layout : {levelLayout, piles.top, piles.bottom}) layout->UpdateVisibility();
}

}  // namespace Corvex
