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

// Returns the friends to whom the caller wants to write. Throws if `fromId` isn't the caller's login, or if a receiver isn't
// the caller's friend.
std::vector<std::string> CheckFriends(const BackendCall& call, const HeartParameters& parameters) {
    const auto login = call.state.logins.find(GetFacebookLogin(parameters.fromId));
    const Person* sender = People::Find(parameters.fromId);   // the account at Facebook, which is simulated, too
    const bool isCaller = sender && login != call.state.logins.end() && login->second == call.accountId;
    const auto isFriend = [sender](const std::string& id) {
        return std::ranges::find(sender->friends, id) != sender->friends.end();
    };
    if (!isCaller || !std::ranges::all_of(parameters.userIds, isFriend)) {
        throw HandledError(ErrorCodes::facebookFriendNotFound, "There is no such friend");
    }
    return parameters.userIds;
}

// Sends lives to friends. Invented friends need none.
const BackendFunction sendHeart("SendHeart", [](BackendCall& call) -> Json {
    const auto parameters = call.Read<HeartParameters>();
    for (const std::string& id : CheckFriends(call, parameters)) {
        const auto login = call.state.logins.find(GetFacebookLogin(id));
        if (login != call.state.logins.end()) {
            SendHeart(call.account, parameters.fromId, call.state.accounts[login->second], id);
        }
    }
    return nullptr;
});

// Asks friends for lives. Real players find the request in their inbox. Invented friends who play send a life after some minutes.
const BackendFunction askFriends("AskFriends", [](BackendCall& call) -> Json {
    const auto parameters = call.Read<HeartParameters>();
    for (const std::string& id : CheckFriends(call, parameters)) {
        const auto login = call.state.logins.find(GetFacebookLogin(id));
        if (login != call.state.logins.end()) {
            SendHeartLetter(call.state.accounts[login->second], HeartLetter::RequestForLife, parameters.fromId);
        } else if (People::Find(id)->level > 0) {
            SendHeartLetter(call.account, HeartLetter::GiftOfLife, id, answerTime);
        }
    }
    return nullptr;
});

}  // namespace
}  // namespace Services
