#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "game/logins/FBHandler.h"
#include "game/logins/FBTag.h"

namespace Corvex {

// Keeps a tag for each friend who plays, for maps that show where they are.
class FBUsersBehaviour : public Engine::Component {
public:
    Engine::Event<const FBFriendEventArgs&> friendChanged;   // came, moved or left; not before his place is known

    bool HasFriends() const { return !friendTags.empty(); }
    std::vector<Engine::Handle<FBTag>> GetFriendsTags(int city) const;
    std::vector<Engine::Handle<FBTag>> GetFriendsTags(WorldLevelIndex level) const;
    Engine::Handle<FBTag> FindTag(const std::string& facebookId) const;
    void RefreshFriendData();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;   // before its map asks who is known

private:
    void SetFriendsData(const std::vector<FBHandler::Friend>& friendsData);
    void Announce(FBUser& user, bool isRemoved);

    Engine::Handle<Engine::SceneObject> facebookTagTemplate;
    std::map<std::string, Engine::Handle<FBTag>> friendTags;   // by their Facebook ids
};

}  // namespace Corvex
