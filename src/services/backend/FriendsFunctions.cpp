#include <algorithm>

#include "engine/core/Clock.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/trees/UserProgress.h"
#include "services/backend/Backend.h"
#include "services/backend/Letters.h"
#include "services/logins/LoginServer.h"
#include "services/logins/People.h"

// Friends at Facebook: how far they are, and the lives that they send each other. Those who have no account here play, too.
namespace Services {
namespace {

using Corvex::ErrorCodes;
using Engine::Json;

constexpr const char* publicProgress[] = {"maxWorld", "maxLevel", "world"};
constexpr std::chrono::minutes answerTime{10};   // until a friend has seen that somebody asks him

Json ImagineProgress(const Person& person) {
    const auto& configuration = Corvex::DataFramework::Get<Corvex::GameConfigBehaviour>()->GetGameConfiguration();
    Corvex::UserProgress progress;
    for (int index = 0; index < person.level; ++index) {
        const auto place = configuration->GetWorldLevelIndex(index);
        progress.SetMaxWorld(place.worldIndex);
        progress.SetMaxLevel(place.levelIndex);
        if (index == person.level - 1) break;   // he has still to win this one
        const int luck = (index * 7 + static_cast<int>(person.id.size()) * 5) % 10;
        progress.GetLevel(place).SetMaxScore(3000 + luck * 450);
        progress.GetLevel(place).SetStarCount(luck < 2 ? 1 : luck < 5 ? 2 : 3);
    }
    return Corvex::Setting<>::MergeSettingsToJsonData({&progress});
}

const BackendFunction getFriendsProgress("GetFriendsProgress", [](BackendCall& call) -> Json {
    const std::string token = Engine::ReadText(call.parameters.at("accessToken"));
    const Person* caller = People::Find(LoginServer::Get().FindPerson(Corvex::ThirdPartyLoginTypes::Facebook, token));
    if (!caller) throw HandledError(ErrorCodes::thirdPartyLoginUnsuccessful, "Nobody vouches for this login");
    Json friends = Json::array();
    for (const std::string& id : caller->friends) {
        const auto login = call.state.logins.find(GetFacebookLogin(id));
        const Person* person = People::Find(id);
        if (login == call.state.logins.end() && (!person || person->level == 0)) continue;
        const Json known = login != call.state.logins.end() ? call.state.accounts[login->second].userData
                                                            : ImagineProgress(*person);
        Json progress = {{"fbUserId", id}};
        if (login != call.state.logins.end()) progress["userId"] = login->second;
        for (const char* key : publicProgress) {
            if (known.contains(key)) progress[key] = known[key];
        }
        friends.push_back(std::move(progress));
    }
    return friends;
});

struct HeartParameters {
    std::vector<std::string> userIds;
    std::string fromId;
};

// Whose login it is may speak in his name, and only to his friends.
std::vector<std::string> CheckFriends(const BackendCall& call, const HeartParameters& parameters) {
    const auto login = call.state.logins.find(GetFacebookLogin(parameters.fromId));
    const Person* caller = People::Find(parameters.fromId);
    const bool isCallers = caller && login != call.state.logins.end() && login->second == call.accountId;
    const auto isFriend = [caller](const std::string& id) { return std::ranges::find(caller->friends, id) != caller->friends.end(); };
    if (!isCallers || !std::ranges::all_of(parameters.userIds, isFriend)) {
        throw HandledError(ErrorCodes::facebookFriendNotFound, "There is no such friend");
    }
    return parameters.userIds;
}

const BackendFunction sendHeart("SendHeart", [](BackendCall& call) -> Json {
    const auto parameters = call.Read<HeartParameters>();
    for (const std::string& id : CheckFriends(call, parameters)) {
        const auto login = call.state.logins.find(GetFacebookLogin(id));
        if (login != call.state.logins.end()) {
            SendHeartLetter(call.state.accounts[login->second], HeartLetter::Receive, parameters.fromId);
        }
    }
    return nullptr;
});

const BackendFunction askFriends("AskFriends", [](BackendCall& call) -> Json {
    const auto parameters = call.Read<HeartParameters>();
    for (const std::string& id : CheckFriends(call, parameters)) {
        const auto login = call.state.logins.find(GetFacebookLogin(id));
        if (login != call.state.logins.end()) {
            SendHeartLetter(call.state.accounts[login->second], HeartLetter::Ask, parameters.fromId);
        } else if (People::Find(id)->level > 0) {
            SendHeartLetter(call.account, HeartLetter::Receive, id, answerTime);
        }
    }
    return nullptr;
});

}  // namespace
}  // namespace Services
