#include <algorithm>

#include "game/config/GameConfigurationWrapper.h"
#include "game/state/trees/UserProgress.h"
#include "services/ServerClock.h"
#include "services/backend/Backend.h"
#include "services/backend/Letters.h"
#include "services/backend/LevelScores.h"
#include "services/backend/Players.h"
#include "services/logins/LoginServer.h"
#include "services/logins/People.h"
#include "services/people/Crowd.h"

// Facebook friends: their progress, and the lives that friends send each other. Friends who have no account here are
// simulated as invented players.
namespace Services {
namespace {

using Corvex::ErrorCodes;
using Engine::Json;

constexpr const char* publicProgress[] = {"maxWorld", "maxLevel", "worlds"};
constexpr std::chrono::minutes answerTime{10};   // how long invented friends take to answer a request for a life

// Makes the saved state of an invented friend: all levels that they have won, with stars and scores. The game shows these friends
// on the map, in the same way as real ones.
Json MakeProgress(const Fellow& bot) {
    const int wonLevels = bot.CountWonLevels(GetServerTime());
    Corvex::UserProgress progress;
    for (int index = 0; index <= wonLevels; ++index) {   // also for the next level, which is unlocked, but not won yet
        const auto place = GetDocument().GetWorldLevelIndex(index);
        progress.SetMaxWorld(place.worldIndex);
        progress.SetMaxLevel(place.levelIndex);
        const bool isNextLevel = index == wonLevels;
        if (isNextLevel) break;   // it has no score yet
        progress.GetLevel(place).SetMaxScore(bot.GetLevelScore(index, GetStarScores(index)));
        progress.GetLevel(place).SetStarCount(bot.GetLevelStars(index));
    }
    return Corvex::Setting<>::MergeSettingsToJsonData({&progress});
}

// Returns how far the caller's Facebook friends are in the game. Friends who have no account here are invented players.
const BackendFunction getFriendsProgress("GetFriendsProgress", [](BackendCall& call) -> Json {
    const std::string token = Engine::ReadText(call.parameters.at("accessToken"));
    const Person* caller = People::Find(LoginServer::FindPerson(Corvex::ThirdPartyLoginTypes::Facebook, token));
    if (!caller) throw HandledError(ErrorCodes::thirdPartyLoginUnsuccessful, "The login can't be verified");
    Json friends = Json::array();
    for (const std::string& id : caller->friends) {
        const auto login = call.state.logins.find(GetFacebookLogin(id));
        const bool isPlayer = login != call.state.logins.end();
        const auto bot = Crowd::Get().FindFacebookFriend(id);
        if (!isPlayer && !bot) continue;
        const Json known = isPlayer ? call.state.accounts[login->second].userData : MakeProgress(*bot);
        Json progress = {{"fbUserId", id}, {"userId", isPlayer ? login->second : bot->GetId()}};
        for (const char* key : publicProgress) {
            if (known.contains(key)) progress[key] = known[key];
        }
        friends.push_back(std::move(progress));
    }
    return friends;
});

struct HeartParameters {
    std::vector<std::string> userIds;   // the friends' Facebook ids
    std::string fromId;                 // the caller's Facebook id
};

// Sends lives to friends. Invented friends need none.
const BackendFunction sendHeart("SendHeart", [](BackendCall& call) -> Json {
    const auto parameters = call.Read<HeartParameters>();
    for (const std::string& id : parameters.userIds) {
        const auto login = call.state.logins.find(GetFacebookLogin(id));
        if (login != call.state.logins.end()) {
            SendHeartLetter(call.state.accounts[login->second], HeartLetter::GiftOfLife, parameters.fromId);
        }
    }
    return nullptr;
});

// Asks friends for lives. Real players find the request in their inbox. Invented friends send a life after some minutes.
const BackendFunction askFriends("AskFriends", [](BackendCall& call) -> Json {
    const auto parameters = call.Read<HeartParameters>();
    for (const std::string& id : parameters.userIds) {
        const auto login = call.state.logins.find(GetFacebookLogin(id));
        if (login != call.state.logins.end()) {
            SendHeartLetter(call.state.accounts[login->second], HeartLetter::RequestForLife, parameters.fromId);
        } else {
            SendHeartLetter(call.account, HeartLetter::GiftOfLife, id, answerTime);
        }
    }
    return nullptr;
});

}  // namespace
}  // namespace Services
