#include "game/logins/FBUsersBehaviour.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

REGISTER_COMPONENT(FBUsersBehaviour)

namespace {

template <class Test>
std::vector<Engine::Handle<FBTag>> Select(const std::map<std::string, Engine::Handle<FBTag>>& tags, const Test& fits) {
    std::vector<Engine::Handle<FBTag>> selected;
    for (auto& [id, tag] : tags) {
        if (fits(tag->GetConnectedUser()->GetProgressIndices())) selected.push_back(tag);
    }
    return selected;
}

}  // namespace

void FBUsersBehaviour::Describe(Engine::Fields& fields) { AUTHORED(fields, facebookTagTemplate); }

void FBUsersBehaviour::OnCreate() {
    DataFramework::Get<FBHandler>()->friendsUpdated.Add(this, &FBUsersBehaviour::SetFriendsData);
}

std::vector<Engine::Handle<FBTag>> FBUsersBehaviour::GetFriendsTags(int city) const {
    return Select(friendTags, [city](WorldLevelIndex place) { return place.worldIndex == city; });
}
std::vector<Engine::Handle<FBTag>> FBUsersBehaviour::GetFriendsTags(WorldLevelIndex level) const {
    return Select(friendTags, [level](WorldLevelIndex place) { return place == level; });
}

Engine::Handle<FBTag> FBUsersBehaviour::FindTag(const std::string& facebookId) const {
    const auto tag = friendTags.find(facebookId);
    return tag != friendTags.end() ? tag->second : nullptr;
}

void FBUsersBehaviour::RefreshFriendData() { DataFramework::Get<FBHandler>()->FireFriendsUpdated(); }

void FBUsersBehaviour::SetFriendsData(const std::vector<FBHandler::Friend>& friendsData) {
    std::erase_if(friendTags, [&](const auto& entry) {
        if (std::ranges::find(friendsData, entry.first, [](auto& user) { return user->facebookId; }) != friendsData.end()) {
            return false;
        }
        Announce(*entry.second->GetConnectedUser(), true);
        entry.second->GetObject().Destroy();
        return true;
    });
    for (const auto& user : friendsData) {
        Engine::Handle<FBTag>& tag = friendTags[user->facebookId];
        if (!tag) {
            tag = Engine::SceneObject::Instantiate(*facebookTagTemplate, &GetTransform()).GetComponent<FBTag>();
            tag->GetObject().SetName("FB " + user->facebookId);
            user->progressIndicesChanged.Add(*this, [this](const FBFriendEventArgs& e) { friendChanged(e); });
        }
        tag->SetConnectedUser(user);
        Announce(*user, false);
    }
}

void FBUsersBehaviour::Announce(FBUser& user, bool isRemoved) {
    if (user.GetProgressIndices() >= WorldLevelIndex()) friendChanged({user, isRemoved});
}

}  // namespace Corvex
