#pragma once

#include <map>
#include <string>

#include "engine/ui/ScrollView.h"
#include "game/logins/FBUsersBehaviour.h"
#include "game/maps/friends/FBCollection.h"

namespace Corvex {

// Shows the player's friends on the map of a city: at the levels that they have reached, or in two piles beside the road. This
// object is a child of the scrolled content, so that friends move with the road.
class FBMapContainer : public Engine::Component {
public:
    void OnFriendsChanged(const FBFriendEventArgs& change);
    void OnScroll();                  // folds up all rows of friends
    void UpdateLevelMapPositions();   // call this after another city was loaded

    void Describe(Engine::Fields& fields) override;

protected:
    void OnStart() override;
    void OnLateUpdate() override;

private:
    void AddFriend(const FBUser& user);
    FBCollection& GetFriendsAtLevel(WorldLevelIndex level);
    void RemoveFriend(const std::string& facebookId);

    Engine::Handle<FBUsersBehaviour> friendsBehaviour;
    Engine::Handle<Engine::SceneObject> collectionTemplate;
    Engine::Handle<Engine::ScrollView> scrollRect;
    Engine::Handle<MaxFriendsComponent> rowAtTop, rowAtBottom;
    Engine::Handle<Engine::SceneObject> topPile, bottomPile;   // each is hidden while it contains no friends

    Engine::Handle<LevelMapBehaviour> levelMap;
    std::map<std::string, WorldLevelIndex> friends;            // level that each friend has reached, by Facebook id
    std::map<WorldLevelIndex, Engine::Handle<FBCollection>> friendsByLevel;
};

}  // namespace Corvex
