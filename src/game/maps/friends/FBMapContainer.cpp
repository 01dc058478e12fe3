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
    AUTHORED(fields, friendsBehaviour, collectionTemplate, scrollRect, topLayout, bottomLayout, topPile, bottomPile);
}

void FBMapContainer::OnStart() {
    levelMap = GetComponentInParent<LevelMapBehaviour>();
    levelMap->levelMapReady.Add(this, &FBMapContainer::UpdateLevelMapPositions);
    scrollRect->changed.Add(*this, [this](Engine::Vector2) { OnScroll(); });
    friendsBehaviour->friendChanged.Add(this, &FBMapContainer::OnFriendsChanged);
    friendsBehaviour->RefreshFriendData();   // adds friends who were loaded before the map
}

void FBMapContainer::OnFriendsChanged(const FBFriendEventArgs& change) {
    const auto known = friends.find(change.user.facebookId);
    if (!change.removedUser && known != friends.end() && known->second == change.user.GetProgressIndices()) return;
    RemoveFriend(change.user.facebookId);
    if (!change.removedUser) AddFriend(change.user);
}

void FBMapContainer::AddFriend(const FBUser& user) {
    const WorldLevelIndex index = user.GetProgressIndices();
    if (index.levelIndex >= StandardCity::levels) return Engine::Log::Warning("Too high cheated progress: {}", index.ToString());
    const auto tag = friendsBehaviour->FindTag(user.facebookId);
    if (!tag) return;
    friends[user.facebookId] = index;
    auto& collection = levelContainers[index];
    if (!collection) {
        collection = Engine::SceneObject::Instantiate(*collectionTemplate, &GetTransform()).GetComponent<FBCollection>();
        collection->GetObject().SetName("FriendCollection " + index.ToString());
        collection->Init(*levelMap, {topLayout, bottomLayout}, index);
    }
    tag->SwapPicture(tag->GetConnectedUser()->GetPicture());
    tag->GetComponent<FriendProfileContainer>()->UpdateWithData(tag->GetConnectedUser());
    collection->AddFriend(tag);
}

void FBMapContainer::RemoveFriend(const std::string& facebookId) {
    const auto known = friends.find(facebookId);
    if (known == friends.end()) return;
    const auto collection = levelContainers.find(known->second);
    friends.erase(known);
    const auto tag = friendsBehaviour->FindTag(facebookId);
    tag->GetObject().SetActive(false);
    tag->GetTransform().SetParent(&friendsBehaviour->GetTransform(), false);
    if (!collection->second->RemoveFriend(facebookId)) return;
    collection->second->GetObject().Destroy();
    levelContainers.erase(collection);
}

void FBMapContainer::OnScroll() {
    topLayout->InstantFoldIn();
    bottomLayout->InstantFoldIn();
    for (const auto& [index, collection] : levelContainers) collection->FoldIn();
}

void FBMapContainer::UpdateLevelMapPositions() {
    GetTransform().SetAsLastSibling();
    for (const auto& [index, collection] : levelContainers) {
        collection->UpdatePosition();
        collection->UpdateLevelPosition();
    }
}

void FBMapContainer::OnLateUpdate() {
    if (levelMap->IsLevelMapReady()) {
        for (const auto& [index, collection] : levelContainers) collection->UpdatePosition();
    }
    topPile->SetActive(!topLayout->IsEmpty());
    bottomPile->SetActive(!bottomLayout->IsEmpty());
}

}  // namespace Corvex
