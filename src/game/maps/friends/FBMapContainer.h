#pragma once

#include <map>
#include <string>

#include "engine/ui/ScrollView.h"
#include "game/logins/FBUsersBehaviour.h"
#include "game/maps/friends/FBCollection.h"

namespace Corvex {

// The player's friends on the map of a city: at the levels that they have reached, or in two piles beside the road. It lies in
// what scrolls, so that they move with the road.
class FBMapContainer : public Engine::Component {
public:
    void OnFriendsChanged(const FBFriendEventArgs& change);
    void OnScroll();                  // whoever was spread folds in
    void UpdateLevelMapPositions();   // another city has come into view

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;
    void OnLateUpdate() override;

private:
    void AddFriend(const FBUser& user);
    void RemoveFriend(const std::string& facebookId);

    Engine::Handle<FBUsersBehaviour> friendsBehaviour;
    Engine::Handle<Engine::SceneObject> collectionTemplate;
    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<MaxFriendsComponent> topLayout, bottomLayout;
    Engine::Handle<Engine::SceneObject> topPile, bottomPile;   // what is seen of them beside the road

    Engine::Handle<LevelMapBehaviour> levelMap;
    std::map<std::string, WorldLevelIndex> friends;            // by their Facebook ids
    std::map<WorldLevelIndex, Engine::Handle<FBCollection>> levelContainers;
};

}  // namespace Corvex
