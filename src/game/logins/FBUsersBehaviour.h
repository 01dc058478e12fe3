#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "game/logins/FBHandler.h"
#include "game/logins/FBTag.h"

namespace Corvex {

// Creates an FBTag with the picture of each friend who plays the game. Maps use these tags to show where the friends are.
class FBUsersBehaviour : public Engine::Component {
public:
    // Called for each friend when the list of friends was updated, and when a friend has reached another level or was
    // removed. Not called before the friend's progress is known.
    Engine::Event<const FBFriendEventArgs&> friendChanged;

    bool HasFriends() const { return !friendTags.empty(); }
    std::vector<Engine::Handle<FBTag>> GetFriendsTags(int city) const;
    std::vector<Engine::Handle<FBTag>> GetFriendsTags(WorldLevelIndex level) const;
    Engine::Handle<FBTag> FindTag(const std::string& facebookId) const;
    void RefreshFriendData();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;   // must listen before FBMapContainer::OnStart() asks for the friends

private:
    void SetFriendsData(const std::vector<FBHandler::Friend>& friendsData);
    void RemoveOldTags(const std::vector<FBHandler::Friend>& friendsData);
    Engine::Handle<FBTag> CreateTag(FBUser& user);
    void ReportChange(FBUser& user, bool isRemoved);

    Engine::Handle<Engine::SceneObject> facebookTagTemplate;
    std::map<std::string, Engine::Handle<FBTag>> friendTags;   // by Facebook ID
};

}  // namespace Corvex
