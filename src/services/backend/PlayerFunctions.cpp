#include <algorithm>
#include <filesystem>
#include <fstream>
#include <tuple>

#include "engine/core/Encoding.h"
#include "engine/core/Enum.h"
#include "services/Durations.h"
#include "services/ServerClock.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/Players.h"
#include "services/tournaments/PlayerTournaments.h"

// The player's state, his logins, and what the maker wants to know of his device.
namespace Services {
namespace {

using Corvex::ErrorCodes;
using Corvex::LevelScore;
using Corvex::SyncProgressResult;
using Corvex::ThirdPartyLoginTypes;
using Engine::Json;

// Only the backend may give orders to a device.
constexpr const char* orders[] = {"createCheckpointGUID", "loadCheckpointGUID", "clearIdentity", "updateByQAJob"};
// What the backend adds to its copy.
constexpr const char *lastIdentityKey = "cognitoIdOfLastUpdate", *clubNameKey = "clubName";

struct SyncParameters {
    Json userData;
    std::vector<LevelScore> levelScores;
    bool forceOverride = false;
    Json localProgressToBackup;
    int progressVersion = 0;
};

struct Progress {
    int maxWorld = 0, maxLevel = 0;
    int ownWorld = 0, ownLevel = 0;   // where he may be back, if his city is shorter for a while
};

std::pair<int, int> ReadPlace(const Json& userData) {
    const auto progress = Engine::FromJson<Progress>(userData);
    const std::pair own(progress.ownWorld, progress.ownLevel);
    return own != std::pair(0, 0) ? own : std::pair(progress.maxWorld, progress.maxLevel);
}

// A game that was put back from a backup lacks what was bought since then, and what had come along from another phone.
bool LacksPurchase(const Json& sent, const Json& known) {
    const auto read = [](const Json& userData) {
        const Json list = userData.value("grantedPurchases", Json());
        return list.is_string() ? Json::parse(list.get<std::string>(), nullptr, false) : list;   // it travels as a text
    };
    const Json sentPurchases = read(sent), knownPurchases = read(known);
    if (!knownPurchases.is_array() || knownPurchases.empty()) return false;
    const auto isSent = [&](const Json& purchase) { return std::ranges::find(sentPurchases, purchase) != sentPurchases.end(); };
    constexpr std::size_t mostListed = 30;   // by older games, which dropped the first ones
    const auto begin = sentPurchases.size() < mostListed ? knownPurchases.begin() : std::ranges::find_if(knownPurchases, isSent);
    return begin == knownPurchases.end() || !std::all_of(begin, knownPurchases.end(), isSent);
}

// The last day with a won level, and how many there were. Both only grow, also beyond the last city and on a clock that is wrong.
std::pair<std::int64_t, int> FindLastWins(const Json& userData) {
    static const Json::json_pointer path("/segmentation/LevelsWonLastDays");
    std::pair<std::int64_t, int> last;
    const Json days = userData.value(path, Json::object());
    for (const auto& [day, count] : days.items()) {
        if (count.is_number_integer()) last = std::max(last, {std::atoll(day.c_str()), count.get<int>()});
    }
    return last;
}

// A device that lost its saved game must not take that of its player with it, and two devices may each have gone on.
bool IsConflict(const BackendCall& call, const SyncParameters& sync) {
    const Account& account = call.account;
    if (sync.forceOverride || account.userData.is_null()) return false;
    if (account.lastIdentity != call.identity) return account.userData != sync.userData;
    return ReadPlace(sync.userData) < ReadPlace(account.userData) ||
           FindLastWins(sync.userData) < FindLastWins(account.userData) || LacksPurchase(sync.userData, account.userData);
}

// Whoever has moved to another account is a member in both, until it shows which game he keeps. The club belongs to that.
void SettleClubs(BackendCall& call, bool keepsDevice) {
    const auto arrival = call.state.arrivals.extract(call.identity);
    if (!arrival || arrival.mapped() == call.accountId) return;
    const std::string& former = arrival.mapped();
    const std::string club = call.state.accounts[former].clubId;
    if (club.empty()) return;
    const std::int64_t now = GetServerTime();
    if (keepsDevice && call.account.clubId != club) {
        if (!call.account.clubId.empty()) Leave(call.state, call.accountId, now);
        ClubDeeds& deeds = call.state.clubs[club];
        const auto role = deeds.roles.find(former);
        if (role != deeds.roles.end()) deeds.roles[call.accountId] = role->second;
        if (deeds.founder == former) deeds.founder = call.accountId;
        Join(call.state, call.accountId, club, now);
    }
    Leave(call.state, former, now);
}

// Keeps the name as others may see it, and returns it if that is another.
std::string FilterName(Json& userData) {
    const auto profile = userData.find("profile");
    if (profile == userData.end() || !profile->is_object() || !profile->contains("userName")) return {};
    const std::string name = Engine::ReadText((*profile)["userName"]);
    const Corvex::Extension::OthersName filtered = name;
    if (filtered == name) return {};
    (*profile)["userName"] = filtered;
    return filtered;
}

// How much he plays, for his club and for the next tournament.
void CountWins(Account& account, const Json& newState) {
    constexpr std::size_t keptDays = 28;
    Account after;
    after.userData = newState;
    const int wins = SyncedPlayer(after).wins - SyncedPlayer(account).wins;
    account.syncedAt = GetServerTime();
    if (wins <= 0) return;
    account.winsByDay[account.syncedAt / day] += wins;
    if (account.winsByDay.size() > keptDays) account.winsByDay.erase(account.winsByDay.begin());
}

const BackendFunction syncUser("SyncUser", [](BackendCall& call) -> Json {
    auto sync = call.Read<SyncParameters>();
    Account& account = call.account;
    Engine::CheckType(sync.userData, Json::value_t::object);
    if (sync.progressVersion < account.progressVersion) {
        throw HandledError(ErrorCodes::newerVersionSaved, "A newer version of the game saved this player's state",
                           {{"data", {{"clientDataVersion", sync.progressVersion},
                                      {"backendDataVersion", account.progressVersion}}}});
    }
    for (const char* order : orders) sync.userData.erase(order);
    for (const char* addition : {lastIdentityKey, clubNameKey}) sync.userData.erase(addition);

    SyncProgressResult result{.createdAt = account.createdAt};
    if (IsConflict(call, sync)) {
        result.userData = account.userData;
        result.userData[lastIdentityKey] = account.lastIdentity;
        if (!account.clubId.empty()) result.userData[clubNameKey] = LiveClub(call.state, account.clubId).GetData().clubName;
        result.errorReason = {.code = "outOfSyncError", .message = "The backend has another state of this player"};
        return Engine::ToJson(result);
    }
    for (auto& [level, score] : sync.levelScores) {
        if (level >= 0) account.levelScores[level] = std::max(account.levelScores[level], score);
    }
    const bool isReplaced = sync.localProgressToBackup.is_object();   // by the account's, which he has chosen
    SettleClubs(call, !isReplaced);
    if (isReplaced) account.replacedData = std::move(sync.localProgressToBackup);
    CountWins(account, sync.userData);
    result.success = true;
    result.filteredName = FilterName(sync.userData);
    account.userData = std::move(sync.userData);
    CountTournamentScores(call);
    account.lastIdentity = call.identity;
    account.progressVersion = sync.progressVersion;
    return Engine::ToJson(result);
});

// --- Logins

struct LoginParameters {
    ThirdPartyLoginTypes thirdPartyType = ThirdPartyLoginTypes::None;
    std::string thirdPartyId, thirdPartyToken;
    bool removeLinkedAccount = false;
};

[[noreturn]] void RefuseAccount(const std::string& message) {
    throw HandledError(ErrorCodes::genericAccountError, message,
                       {{"errorType", "account Error"}, {"errorMessage", message}});
}

bool HasWon(const Account& account) {
    return account.userData.is_object() && ReadPlace(account.userData) > std::pair(0, 0);
}

// The device is that of a player who is known. If he has won something there, the next sync asks him which game he keeps.
void MoveTo(BackendCall& call, const std::string& accountId) {
    for (auto& [login, owner] : call.state.logins) {
        if (owner == call.accountId) owner = accountId;
    }
    call.state.arrivals.try_emplace(call.identity, call.accountId);
    call.state.devices[call.identity] = accountId;
}

bool IsCallers(const BackendCall& call, const LoginParameters& login) {
    const auto voucher = call.backend.vouchers.find(login.thirdPartyType);
    return voucher != call.backend.vouchers.end() && voucher->second(login.thirdPartyId, login.thirdPartyToken);
}

const BackendFunction thirdPartyLogin("ThirdPartyLogin", [](BackendCall& call) -> Json {
    const auto parameters = call.Read<LoginParameters>();
    auto& logins = call.state.logins;
    const auto isMine = [&](const auto& login) { return login.second == call.accountId; };
    if (parameters.removeLinkedAccount) {
        std::erase_if(logins, isMine);
        return {{"hasThirdPartyId", false}};
    }
    if (parameters.thirdPartyType == ThirdPartyLoginTypes::OrbixOneTimeLinking) {
        // The device will reach this account by its own identifier as well. That opens no other account to the caller.
        return {{"hasThirdPartyId", !call.state.devices.try_emplace(parameters.thirdPartyId, call.accountId).second}};
    }
    const std::string kind = Engine::ToName(parameters.thirdPartyType) + ' ', login = kind + parameters.thirdPartyId;
    const auto known = logins.find(login);
    if (known != logins.end() && isMine(*known)) return {{"hasThirdPartyId", true}};   // after a restart it may lack a token
    if (!IsCallers(call, parameters)) {
        throw HandledError(ErrorCodes::thirdPartyLoginUnsuccessful, "Nobody vouches for this login");
    }
    const auto isInItsPlace = [&](const auto& each) { return isMine(each) && each.first.starts_with(kind); };
    if (HasWon(call.account) && std::ranges::any_of(logins, isInItsPlace)) {   // he has one login of each kind
        RefuseAccount(known == logins.end() ? "This player has another account there"
                                            : "This login belongs to another cognito identity");
    }
    std::erase_if(logins, isInItsPlace);   // the wrong one, and nothing hangs on it yet
    if (known == logins.end()) {
        logins.emplace(login, call.accountId);
    } else {
        MoveTo(call, known->second);
    }
    return {{"hasThirdPartyId", known != logins.end()}};
});

// --- The device

const BackendFunction sendSNSToken("SendSNSToken", [](BackendCall& call) -> Json {
    call.account.pushToken = Engine::ReadText(call.parameters.at("token"));
    return nullptr;
});

const BackendFunction setPredictions("SetPredictions", [](BackendCall& call) -> Json {
    call.account.predictions = Engine::CheckType(call.parameters.at("predictions"), Json::value_t::object);
    return nullptr;
});

// Where people can read it: a line an entry, and only the latest.
const BackendFunction onlineLogger("OnlineLogger", [](BackendCall& call) -> Json {
    constexpr std::uintmax_t mostBytes = 1'000'000;
    const auto path = GetServicesFolder() / "online-log.txt";
    std::error_code error;
    const bool isFull = std::filesystem::file_size(path, error) > mostBytes;   // so says also a file that isn't there
    std::ofstream(path, isFull ? std::ios::trunc : std::ios::app) << call.parameters.at("log").dump() << '\n';
    return nullptr;
});

}  // namespace
}  // namespace Services
