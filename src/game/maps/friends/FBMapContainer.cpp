#include "game/maps/friends/FBMapContainer.h"

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/maps/LevelMapBehaviour.h"
#include "game/maps/friends/FriendProfileContainer.h"
#include "game/words/StandardCity.h"

namespace Corvex {

REGISTER_COMPONENT(FBMapContainer)

void FBMapContainer::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, friendsBehaviour, collectionTemplate, scrollRect, rowAtTop, rowAtBottom, topPile, bottomPile);
}

// Shows the player's friends on the map, and updates them when they reach other levels, or when the map changes or scrolls.
void FBMapContainer::OnStart() {
    levelMap = GetComponentInParent<LevelMapBehaviour>();
    levelMap->levelMapReady.Add(this, &FBMapContainer::UpdateLevelMapPositions);
    scrollRect->changed.Add(*this, [this](Engine::Vector2) { OnScroll(); });
    friendsBehaviour->friendChanged.Add(this, &FBMapContainer::OnFriendsChanged);
    friendsBehaviour->RefreshFriendData();   // adds friends who were loaded before the map
}

// Called when a friend was added or removed, or their progress has changed. Shows them at the level that they have reached.
void FBMapContainer::OnFriendsChanged(const FBFriendEventArgs& change) {
    const auto shownLevel = friends.find(change.user.facebookId);
    const bool isAtSameLevel = shownLevel != friends.end() && shownLevel->second == change.user.GetCurrentLevel();
    if (isAtSameLevel && !change.removedUser) return;
    RemoveFriend(change.user.facebookId);
    if (!change.removedUser) AddFriend(change.user);
}

// Shows the picture of a friend on the map, beside the level that they have reached.
void FBMapContainer::AddFriend(const FBUser& user) {
    const WorldLevelIndex level = user.GetCurrentLevel();
    const bool isImpossible = level.levelIndex >= StandardCity::levels;   // no city has so many levels, so the friend has cheated
    if (isImpossible) return Engine::Log::Warning("Too high cheated progress: {}", level.ToString());
    const auto picture = friendsBehaviour->FindTag(user.facebookId);
    if (!picture) return;   // no longer a friend
    friends[user.facebookId] = level;
    FBCollection& friendsAtLevel = GetFriendsAtLevel(level);
    const std::shared_ptr<FBUser>& sharedUser = picture->GetConnectedUser();   // the same friend as `user`
    picture->ShowPicture(sharedUser->GetPicture());                            // later changes are shown automatically
    picture->GetComponent<FriendProfileContainer>()->SetFriend(sharedUser);    // a tap on the picture opens this friend's profile
    friendsAtLevel.AddFriend(picture);
}

// Friends who have reached the same level stand in a row on the map. Returns the object that arranges them. Creates it for the
// first friend at a level.
FBCollection& FBMapContainer::GetFriendsAtLevel(WorldLevelIndex level) {
    Engine::Handle<FBCollection>& row = friendsByLevel[level];
    if (!row) {
        row = Engine::SceneObject::Instantiate(*collectionTemplate, &GetTransform()).GetComponent<FBCollection>();
        row->GetObject().SetName("FriendCollection " + level.ToString());
        row->Init(*levelMap, {rowAtTop, rowAtBottom}, level);   // the friends stand in one of these if their level isn't visible
    }
    return *row;
}

// Removes a friend from the map, for example to show them at another level. Their picture, called a tag, can be used again.
void FBMapContainer::RemoveFriend(const std::string& facebookId) {
    const auto friendLevel = friends.find(facebookId);
    if (friendLevel == friends.end()) return;
    const auto collection = friendsByLevel.find(friendLevel->second);
    friends.erase(friendLevel);
    const auto tag = friendsBehaviour->FindTag(facebookId);   // not null: FBUsersBehaviour destroys tags after this call
    tag->GetObject().SetActive(false);
    tag->GetTransform().SetParent(&friendsBehaviour->GetTransform(), /*keepWorldPlace=*/false);
    const bool isNowEmpty = collection->second->RemoveFriend(facebookId);
    if (!isNowEmpty) return;
    collection->second->GetObject().Destroy();
    friendsByLevel.erase(collection);
}

// The player's friends stand in rows on the map. In a folded row they overlap, until a tap spreads them out. Folds all rows when
// the player scrolls.
void FBMapContainer::OnScroll() {
    rowAtTop->FoldInstantly();   // friends whose levels are further up than the visible part of the map
    rowAtBottom->FoldInstantly();
    for (const auto& [level, friendsAtLevel] : friendsByLevel) friendsAtLevel->FoldInstantly();
}

// Called when a new map of a city was loaded. The player's friends stand at the levels that they have reached, so their pictures
// have to move. Friends in other cities stand in a row at the right edge of the screen.
void FBMapContainer::UpdateLevelMapPositions() {
    GetTransform().SetAsLastSibling();   // draws the friends above the new city
    for (const auto& [level, friendsAtLevel] : friendsByLevel) {
        friendsAtLevel->MoveToCurrentRow();   // from their level to the edge of the screen, or back
        // If the same city was loaded again, friends at a level stay there. But its new button can be at another place.
        friendsAtLevel->UpdateRowAtLevelButton();
    }
}

// Friends stand beside the button of their level, or in a row at the edge of the map while the button isn't visible. That may have
// changed in this frame.
void FBMapContainer::OnLateUpdate() {
    if (levelMap->IsLevelMapReady()) {
        for (const auto& [index, collection] : friendsByLevel) collection->MoveToCurrentRow();
    }
    // Each row at the edge has an arrow, which points to the friends' levels. A pile consists of the row and its arrow.
    topPile->SetActive(!rowAtTop->IsEmpty());
    bottomPile->SetActive(!rowAtBottom->IsEmpty());
}

}  // namespace Corvex
