#pragma once

#include <string>
#include <vector>

#include "game/logins/FBTag.h"
#include "game/maps/friends/MaxFriendsComponent.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

class LevelMapBehaviour;

// Shows the friends who have reached a certain level. While the level's button is visible, the friends stand next to it. Otherwise
// they are in one of the two piles for friends further up or further down.
class FBCollection : public Engine::Component {
public:
    enum class FBCollectionLevelPosition { None, Top, Bottom, Left, Right };

    struct Piles {
        Engine::Handle<MaxFriendsComponent> top, bottom;
    };

    void Init(LevelMapBehaviour& map, Piles itsPiles, WorldLevelIndex level);
    void AddFriend(const Engine::Handle<FBTag>& friendPicture);
    bool RemoveFriend(const std::string& facebookId);   // returns true if no friends are left

    void MoveToCurrentRow();       // call this after scrolling
    void UpdateRowAtLevelButton();  // call this after another city was loaded
    void FoldInstantly() { levelLayout->FoldInstantly(); }
    FBCollectionLevelPosition GetPosition() const { return position; }

    void Describe(Engine::Fields& fields) override;

private:
    FBCollectionLevelPosition FindPosition() const;
    MaxFriendsComponent& GetCurrentRow() const;
    void ArrangeRows();

    Engine::Handle<MaxFriendsComponent> levelLayout;
    Engine::Handle<LevelMapBehaviour> levelMap;
    Piles piles;
    WorldLevelIndex index;
    std::vector<Engine::Handle<FBTag>> friends;
    FBCollectionLevelPosition position = FBCollectionLevelPosition::None;
};

}  // namespace Corvex
