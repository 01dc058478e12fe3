#pragma once

#include <string>
#include <vector>

#include "game/logins/FBTag.h"
#include "game/maps/friends/MaxFriendsComponent.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

class LevelMapBehaviour;

// The friends who have reached one level. They stand beside its button, on the side where the road has room; while it is out
// of view, they wait in the pile that tells who is further up or further down.
class FBCollection : public Engine::Component {
public:
    enum class FBCollectionLevelPosition { None, Top, Bottom, Left, Right };

    struct Piles {
        Engine::Handle<MaxFriendsComponent> top, bottom;
    };

    void Init(LevelMapBehaviour& map, Piles itsPiles, WorldLevelIndex level);
    void AddFriend(const Engine::Handle<FBTag>& friendTag);
    bool RemoveFriend(const std::string& facebookId);   // whether nobody is left

    void UpdatePosition();       // after the view has moved
    void UpdateLevelPosition();  // after the map has come
    void FoldIn() { levelLayout->InstantFoldIn(); }
    FBCollectionLevelPosition GetPosition() const { return position; }

    void Describe(Engine::Fields& fields) override;

private:
    FBCollectionLevelPosition FindPosition() const;
    MaxFriendsComponent& GetCurrentLayout() const;
    void UpdateVisibilities();

    Engine::Handle<MaxFriendsComponent> levelLayout;
    Engine::Handle<LevelMapBehaviour> levelMap;
    Piles piles;
    WorldLevelIndex index;
    std::vector<Engine::Handle<FBTag>> friends;
    FBCollectionLevelPosition position = FBCollectionLevelPosition::None;
};

}  // namespace Corvex
