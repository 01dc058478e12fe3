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

void FBCollection::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, levelLayout); }

void FBCollection::Init(LevelMapBehaviour& map, Piles itsPiles, WorldLevelIndex level) {
    levelMap = &map;
    piles = std::move(itsPiles);
    index = level;
}

// The map shows the pictures of the player's friends. This object shows all friends who have reached the same level, in a row
// beside the button of that level. Adds one of them.
void FBCollection::AddFriend(const Engine::Handle<FBTag>& friendPicture) {
    friends.push_back(friendPicture);
    MaxFriendsComponent& row = GetCurrentRow();
    row.FoldInstantly();   // the player may have spread out the row with a tap; its pictures now overlap again
    row.Add(friendPicture->GetTransform());
    ArrangeRows();
}

// The map shows the pictures of all friends who have reached the same level in a row. Removes a friend from this row. Returns true
// if nobody is left there.
bool FBCollection::RemoveFriend(const std::string& facebookId) {
    GetCurrentRow().FoldInstantly();   // the player may have spread out the row with a tap; its pictures now overlap again
    std::erase_if(friends, [&](const auto& picture) { return picture->GetConnectedUser()->facebookId == facebookId; });
    ArrangeRows();   // closes the gap
    return friends.empty();
}

// The map shows the player's friends at the levels that they have reached. This object shows those at one level. Returns where that
// level is on the screen. `Top` and `Bottom` mean that the player would have to scroll up or down to see it, or go to another city.
FBCollection::FBCollectionLevelPosition FBCollection::FindPosition() const {
    using enum FBCollectionLevelPosition;
    if (levelMap->IsLanternFestival()) return Bottom;   // the festival follows after the last city, so all levels are below it
    const int shownCity = levelMap->GetCityId();
    if (index.worldIndex < shownCity) return Bottom;
    if (index.worldIndex > shownCity) return Top;

    const auto button = levelMap->GetButton(index.levelIndex);
    if (!button) return None;   // the player may have a version of this city with fewer levels
    const Engine::Rect view = levelMap->GetTransform().GetRect();
    const float y = levelMap->GetTransform().InverseTransformPoint(button->GetTransform().GetPosition()).y;
    if (y > view.GetMax().y - hiddenAbove) return Top;
    if (y < view.min.y + hiddenBelow) return Bottom;
    return button->GetTransform().GetLocalPosition().x > 0 ? Right : Left;
}

// Friends stand in a row beside the button of the level that they have reached. If the player scrolls so far that the button isn't
// visible, the friends move to another row, which stays at the right edge of the screen. Later, they move back.
void FBCollection::MoveToCurrentRow() {
    const FBCollectionLevelPosition newPosition = FindPosition();
    if (position == newPosition) return;
    position = newPosition;
    UpdateRowAtLevelButton();
    for (const auto& picture : friends) GetCurrentRow().Add(picture->GetTransform());   // also removes it from the other row
    ArrangeRows();
}

// Friends stand in a row beside the button of the level that they have reached. Places this row next to the button, where there is
// more room: on its left if the button is in the right half of the map. Hides the row if the button isn't visible.
void FBCollection::UpdateRowAtLevelButton() {
    constexpr float besideButton = 66, belowButtonMiddle = -38;
    const bool isButtonOnRight = position == FBCollectionLevelPosition::Right;
    const bool isButtonVisible = isButtonOnRight || position == FBCollectionLevelPosition::Left;
    levelLayout->GetObject().SetActive(isButtonVisible);
    if (!isButtonVisible) return;   // the friends are in a row at the edge of the screen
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
