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
    AUTHORED(fields, friendsBehaviour, collectionTemplate, scrollRect, rowAtTop, rowAtBottom, topPile, bottomPile);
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

// Shows a friend at the level that they have reached. Friends at the same level share a collection, which places them beside the
// level's button. A tag is the picture of a friend.
void FBMapContainer::AddFriend(const FBUser& user) {
    const WorldLevelIndex index = user.GetCurrentLevel();
    if (index.levelIndex >= StandardCity::levels) return Engine::Log::Warning("Too high cheated progress: {}", index.ToString());
    const auto tag = friendsBehaviour->FindTag(user.facebookId);
    if (!tag) return;
    friends[user.facebookId] = index;
    auto& collection = friendsByLevel[index];
    if (!collection) {
        collection = Engine::SceneObject::Instantiate(*collectionTemplate, &GetTransform()).GetComponent<FBCollection>();
        collection->GetObject().SetName("FriendCollection " + index.ToString());
        collection->Init(*levelMap, {rowAtTop, rowAtBottom}, index);
    }
    const auto& sharedUser = tag->GetConnectedUser();   // the same friend as `user`, as a shared pointer
    tag->ShowPicture(sharedUser->GetPicture());         // the tag itself only follows later changes of the picture
    tag->GetComponent<FriendProfileContainer>()->SetFriend(sharedUser);   // opens the friend's profile after a tap
    collection->AddFriend(tag);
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

// The player's friends stand in rows: beside the button of their level, or at the edge of the map if that button isn't visible.
// Called when another city was loaded. Its levels are at other places, so the friends have to move.
void FBMapContainer::UpdateLevelMapPositions() {
    GetTransform().SetAsLastSibling();   // draws the friends above the new city's map
    for (const auto& [index, collection] : friendsByLevel) {
        collection->MoveToCurrentRow();
        collection->UpdateRowAtLevelButton();   // even if the row is the same, the level's button may be at another place now
    }
}

// Friends stand beside the button of their level, or in a row at the edge of the map while the button isn't visible. That may have
// changed in this frame.
void FBMapContainer::OnLateUpdate() {
    if (levelMap->IsLevelMapReady()) {
        for (const auto& [index, collection] : friendsByLevel) collection->MoveToCurrentRow();
    }
    topPile->SetActive(!rowAtTop->IsEmpty());
    bottomPile->SetActive(!rowAtBottom->IsEmpty());
}

}  // namespace Corvex
