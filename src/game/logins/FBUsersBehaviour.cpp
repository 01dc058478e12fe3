#include "game/logins/FBUsersBehaviour.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

REGISTER_COMPONENT(FBUsersBehaviour)

namespace {

// Returns the tags of all friends whose current level fulfils a condition.
template <class Condition>
std::vector<Engine::Handle<FBTag>> FindByLevel(const std::map<std::string, Engine::Handle<FBTag>>& tags, const Condition& fits) {
    std::vector<Engine::Handle<FBTag>> found;
    for (auto& [id, tag] : tags) {
        const WorldLevelIndex currentLevel = tag->GetConnectedUser()->GetCurrentLevel();
        if (fits(currentLevel)) found.push_back(tag);
    }
    return found;
}

}  // namespace

void FBUsersBehaviour::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, facebookTagTemplate); }

void FBUsersBehaviour::OnCreate() {
    DataFramework::Get<FBHandler>()->friendsUpdated.Add(this, &FBUsersBehaviour::SetFriendsData);
}

std::vector<Engine::Handle<FBTag>> FBUsersBehaviour::GetFriendsTags(int city) const {
    return FindByLevel(friendTags, [city](WorldLevelIndex place) { return place.worldIndex == city; });
}
std::vector<Engine::Handle<FBTag>> FBUsersBehaviour::GetFriendsTags(WorldLevelIndex level) const {
    return FindByLevel(friendTags, [level](WorldLevelIndex place) { return place == level; });
}

Engine::Handle<FBTag> FBUsersBehaviour::FindTag(const std::string& facebookId) const {
    const auto tag = friendTags.find(facebookId);
    return tag != friendTags.end() ? tag->second : nullptr;
}

void FBUsersBehaviour::RefreshFriendData() { DataFramework::Get<FBHandler>()->FireFriendsUpdated(); }

// The map shows where the player's Facebook friends are. Each friend has a tag there with their picture. Called when the list of
// friends may have changed. Creates tags for new friends, and removes the tags of people who aren't friends any more.
void FBUsersBehaviour::SetFriendsData(const std::vector<FBHandler::Friend>& friendsData) {
    RemoveOldTags(friendsData);
    for (const auto& user : friendsData) {
        Engine::Handle<FBTag>& tag = friendTags[user->facebookId];
        if (!tag) tag = CreateTag(*user);
        tag->SetConnectedUser(user);   // the tag shows the friend's picture when it has arrived
        ReportChange(*user, /*isRemoved=*/false);
    }
}

// Removes the tags of people from the map who aren't friends of the player on Facebook any more.
void FBUsersBehaviour::RemoveOldTags(const std::vector<FBHandler::Friend>& friendsData) {
    for (auto entry = friendTags.begin(); entry != friendTags.end();) {
        const auto& [facebookId, tag] = *entry;
        const bool isStillFriend =
            std::ranges::find(friendsData, facebookId, [](auto& user) { return user->facebookId; }) != friendsData.end();
        if (isStillFriend) {
            ++entry;
            continue;
        }
        ReportChange(*tag->GetConnectedUser(), /*isRemoved=*/true);
        tag->GetObject().Destroy();
        entry = friendTags.erase(entry);
    }
}

// Creates the tag that shows a new Facebook friend on the map. From now on, others are told when the friend reaches another level.
Engine::Handle<FBTag> FBUsersBehaviour::CreateTag(FBUser& user) {
    const Engine::Handle<FBTag> tag =
        Engine::SceneObject::Instantiate(*facebookTagTemplate, &GetTransform()).GetComponent<FBTag>();
    tag->GetObject().SetName("FB " + user.facebookId);
    user.progressIndicesChanged.Add(*this, [this](const FBFriendEventArgs& e) { friendChanged(e); });
    return tag;
}

void FBUsersBehaviour::ReportChange(FBUser& user, bool isRemoved) {
    const bool isProgressKnown = user.GetCurrentLevel() >= WorldLevelIndex();
    if (isProgressKnown) friendChanged({user, isRemoved});
}

}  // namespace Corvex
