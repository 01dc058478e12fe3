#include <algorithm>
#include <tuple>

#include "engine/core/Encoding.h"
#include "engine/core/Enum.h"
#include "services/Durations.h"
#include "services/ServerClock.h"
#include "services/backend/ClubCalls.h"
#include "services/backend/Players.h"
#include "services/tournaments/PlayerTournaments.h"

// The player's saved state, logins, and data about their device.
namespace Services {
namespace {

using Corvex::ErrorCodes;
using Corvex::LevelScore;
using Corvex::SyncProgressResult;
using Corvex::ThirdPartyLoginTypes;
using Engine::Json;

// Keys of the facts that the backend adds to a player's state before it sends the state to a device.
constexpr const char *lastIdentityKey = "cognitoIdOfLastUpdate", *clubNameKey = "clubName";

struct SyncParameters {
    Json userData;
    std::vector<LevelScore> levelScores;
    bool forceOverride = false;
    int progressVersion = 0;
};

// The furthest city and level that the player has reached. Both are counted from 0.
struct Progress {
    int maxWorld = 0, maxLevel = 0;

    auto operator<=>(const Progress&) const = default;
};

// Returns the ids of all purchases in a player's saved state.
Json ReadPurchases(const Json& userData) {
    const Json list = userData.value("grantedPurchases", Json());
    return list.is_string() ? Json::parse(list.get<std::string>(), nullptr, /*allow_exceptions=*/false) : list;   // sent as text
}

// Compares the state that a device has sent with the one that the backend knows. Returns true if the device has forgotten a
// purchase. This happens if the game was restored from an old backup.
bool LacksPurchase(const Json& sentState, const Json& knownState) {
    const Json sentPurchases = ReadPurchases(sentState), knownPurchases = ReadPurchases(knownState);
    if (!knownPurchases.is_array() || knownPurchases.empty()) return false;
    const auto isSent = [&](const Json& purchase) { return std::ranges::find(sentPurchases, purchase) != sentPurchases.end(); };
    return !std::ranges::all_of(knownPurchases, isSent);
}

// A player's state contains how many levels they have won on each of the last days. Returns the last of these days, and its number
// of wins. The greater the result, the newer is the state.
std::pair<std::int64_t, int> ReadLastDayWithWins(const Json& userData) {
    static const Json::json_pointer path("/segmentation/LevelsWonLastDays");
    const Json winsByDay = userData.value(path, Json::object());   // the keys are times
    std::pair<std::int64_t, int> latest;
    for (const auto& [day, wins] : winsByDay.items()) {
        if (!wins.is_number_integer()) continue;   // the device has sent wrong data
        latest = std::max(latest, {std::atoll(day.c_str()), wins.get<int>()});
    }
    return latest;
}

// A device has sent the player's state, and the backend has one, too. Returns true if the player must choose between them. Usually
// the device just has newer progress, and there is nothing to choose.
bool IsConflict(const BackendCall& call, const SyncParameters& sync) {
    const Json &sentState = sync.userData, &knownState = call.account.userData;
    if (sync.forceOverride || knownState.is_null()) return false;   // the device's state replaces the known one in any case

    const bool wasOtherDeviceLast = call.account.lastIdentity != call.identity;
    if (wasOtherDeviceLast) return sentState != knownState;
    // The known state comes from the same device. Look for progress that the device has lost since then.
    if (Engine::FromJson<Progress>(sentState) < Engine::FromJson<Progress>(knownState)) return true;
    // The furthest level doesn't change any more after the last city, but the wins per day do.
    if (ReadLastDayWithWins(sentState) < ReadLastDayWithWins(knownState)) return true;
    return LacksPurchase(sentState, knownState);
}

// Replaces a bad user name by the name that other players may see, and returns the new name. Returns an empty text if the
// old name is fine.
std::string FilterName(Json& userData) {
    const auto profile = userData.find("profile");
    if (profile == userData.end() || !profile->is_object() || !profile->contains("userName")) return {};
    const std::string name = Engine::ReadText((*profile)["userName"]);
    const Corvex::Extension::UntrustedName filtered = name;   // removes what could disturb the screen, such as control characters
    if (filtered == name) return {};
    (*profile)["userName"] = filtered;
    return filtered;
}

// Clubs and tournaments need to know how many levels the player has won on each day. Devices only send the total number. So this
// compares the new state with the state from the last sync, which `account` still has, and adds the difference to today's wins.
void AddWinsSinceLastSync(Account& account, const Json& newState) {
    Account accountWithNewState;   // only because SyncedPlayer reads the state from an account
    accountWithNewState.userData = newState;
    const int newWins = SyncedPlayer(accountWithNewState).wins - SyncedPlayer(account).wins;
    account.syncedAt = GetServerTime();
    if (newWins <= 0) return;   // can be negative if the player has chosen the state of another device

    const std::int64_t today = account.syncedAt / day;   // in days since 1970
    account.winsByDay[today] += newWins;
    constexpr std::size_t maxDays = 28;
    if (account.winsByDay.size() > maxDays) account.winsByDay.erase(account.winsByDay.begin());   // the oldest day
}

// Saves the player's state from the device. If the backend has another state of this player, returns that one instead, and the game
// asks the player which to keep.
const BackendFunction syncUser("SyncUser", [](BackendCall& call) -> Json {
    auto sync = call.Read<SyncParameters>();
    Account& account = call.account;
    Engine::CheckType(sync.userData, Json::value_t::object);
    if (sync.progressVersion < account.progressVersion) {
        throw HandledError(ErrorCodes::newerVersionSaved, "A newer version of the game saved this player's state",
                           {{"data", {{"clientDataVersion", sync.progressVersion},
                                      {"backendDataVersion", account.progressVersion}}}});
    }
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
    AddWinsSinceLastSync(account, sync.userData);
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
    std::string thirdPartyId;
    bool removeLinkedAccount = false;
};

[[noreturn]] void RefuseAccount(const std::string& message) {
    throw HandledError(ErrorCodes::genericAccountError, message,
                       {{"errorType", "account Error"}, {"errorMessage", message}});
}

bool HasWon(const Account& account) {
    return account.userData.is_object() && Engine::FromJson<Progress>(account.userData) > Progress();
}

// The player has logged in on a device, for example with Facebook, and this login already belongs to another account: `accountId`.
// From now on, the device uses that account. Its former account still exists.
void MoveTo(BackendCall& call, const std::string& accountId) {
    const std::string& device = call.identity;
    const std::string& formerAccountId = call.accountId;
    for (auto& [login, accountOfLogin] : call.state.logins) {
        if (accountOfLogin == formerAccountId) accountOfLogin = accountId;   // the player's other logins move, too
    }
    call.state.devices[device] = accountId;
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
        // Links another identifier of the device to this account, unless that identifier already belongs to an account.
        return {{"hasThirdPartyId", !call.state.devices.try_emplace(parameters.thirdPartyId, call.accountId).second}};
    }
    const std::string kind = Engine::ToName(parameters.thirdPartyType) + ' ', login = kind + parameters.thirdPartyId;
    const auto known = logins.find(login);
    if (known != logins.end() && isMine(*known)) return {{"hasThirdPartyId", true}};
    const auto isInItsPlace = [&](const auto& each) { return isMine(each) && each.first.starts_with(kind); };
    if (HasWon(call.account) && std::ranges::any_of(logins, isInItsPlace)) {   // players can have one login of each type
        RefuseAccount(known == logins.end() ? "This player has another account there"
                                            : "This login belongs to another cognito identity");
    }
    std::erase_if(logins, isInItsPlace);   // the player hasn't won a level yet, so the new login can replace the old one
    if (known == logins.end()) {
        logins.emplace(login, call.accountId);
    } else {
        MoveTo(call, known->second);
    }
    return {{"hasThirdPartyId", known != logins.end()}};
});

// --- The device

const BackendFunction sendSNSToken("SendSNSToken", [](BackendCall&) -> Json {
    return nullptr;   // nobody sends push notifications
});

const BackendFunction setPredictions("SetPredictions", [](BackendCall& call) -> Json {
    call.account.predictions = Engine::CheckType(call.parameters.at("predictions"), Json::value_t::object);
    return nullptr;
});

const BackendFunction onlineLogger("OnlineLogger", [](BackendCall&) -> Json {
    return nullptr;   // nobody reads the log
});

}  // namespace
}  // namespace Services
