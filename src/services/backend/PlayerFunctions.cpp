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

// The player's saved state, logins, and data about their device.
namespace Services {
namespace {

using Corvex::ErrorCodes;
using Corvex::LevelScore;
using Corvex::SyncProgressResult;
using Corvex::ThirdPartyLoginTypes;
using Engine::Json;

// Commands that the backend can add to a player's state. Devices must not send them.
constexpr const char* deviceCommands[] = {"createCheckpointGUID", "loadCheckpointGUID", "clearIdentity", "updateByQAJob"};
// Keys of the facts that the backend adds to a player's state before it sends the state to a device.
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
    // If the player's city is missing or too short in this version of the game, they go on in the next city for now. Then these
    // members have the level to which they will return. Otherwise both are 0.
    int ownWorld = 0, ownLevel = 0;
};

// Returns the furthest city and level that the player has reached. Both are counted from 0.
std::pair<int, int> ReadFurthestLevel(const Json& userData) {
    const auto progress = Engine::FromJson<Progress>(userData);
    // If the player's city is missing or too short in this version of the game, they go on in the next city for now, and return
    // later. Then only the level to which they will return counts.
    const bool isOnlyVisitingNextCity = progress.ownWorld != 0 || progress.ownLevel != 0;
    if (isOnlyVisitingNextCity) return {progress.ownWorld, progress.ownLevel};
    return {progress.maxWorld, progress.maxLevel};
}

// Returns true if the backend knows a purchase that is missing in the state from the device. This happens if the game was
// restored from an old backup.
bool LacksPurchase(const Json& sentState, const Json& knownState) {
    const auto readPurchases = [](const Json& userData) {
        const Json list = userData.value("grantedPurchases", Json());
        return list.is_string() ? Json::parse(list.get<std::string>(), nullptr, false) : list;   // the list is sent as text
    };
    const Json sentPurchases = readPurchases(sentState), knownPurchases = readPurchases(knownState);
    if (!knownPurchases.is_array() || knownPurchases.empty()) return false;
    const auto isSent = [&](const Json& purchase) { return std::ranges::find(sentPurchases, purchase) != sentPurchases.end(); };
    constexpr std::size_t maxSentByOldVersions = 30;
    if (sentPurchases.size() < maxSentByOldVersions) return !std::ranges::all_of(knownPurchases, isSent);
    // Older versions of the game only sent the last 30 purchases. So the ones before the first that was sent may be missing.
    const auto firstSent = std::ranges::find_if(knownPurchases, isSent);
    return firstSent == knownPurchases.end() || !std::all_of(firstSent, knownPurchases.end(), isSent);
}

// Returns the last day on which the player won a level, and how many levels they won that day. If the result is smaller for the
// device's state than for the backend's, the device has lost progress. It doesn't matter if the device's clock is wrong, because
// the same clock has counted the days in both states. Unlike ReadFurthestLevel(), this also notices wins after the last city.
std::pair<std::int64_t, int> ReadLastDayWithWins(const Json& userData) {
    static const Json::json_pointer path("/segmentation/LevelsWonLastDays");
    std::pair<std::int64_t, int> last;
    const Json days = userData.value(path, Json::object());
    for (const auto& [day, count] : days.items()) {
        if (count.is_number_integer()) last = std::max(last, {std::atoll(day.c_str()), count.get<int>()});
    }
    return last;
}

// Returns true if the player must choose between the device's state and the backend's. This happens if another device has
// synced a different state, or if this device has lost progress that the backend knows.
bool IsConflict(const BackendCall& call, const SyncParameters& sync) {
    const Account& account = call.account;
    if (sync.forceOverride || account.userData.is_null()) return false;
    if (account.lastIdentity != call.identity) return account.userData != sync.userData;
    return ReadFurthestLevel(sync.userData) < ReadFurthestLevel(account.userData) ||
           ReadLastDayWithWins(sync.userData) < ReadLastDayWithWins(account.userData) ||
           LacksPurchase(sync.userData, account.userData);
}

// By logging in, the player can move their device to another account. They then choose which progress to keep: that of the device
// or that of the account. Afterwards, the device's former account leaves its club. If the player has kept the device's progress,
// the new account takes its place there.
void SettleClubs(BackendCall& call, bool keepsDeviceProgress) {
    // Each device that has moved is in this list with its former account, until the player has chosen.
    const auto movedDevice = call.state.arrivals.extract(call.identity);
    if (!movedDevice || movedDevice.mapped() == call.accountId) return;
    const std::string& formerAccount = movedDevice.mapped();
    const std::string clubId = call.state.accounts[formerAccount].clubId;
    if (clubId.empty()) return;
    const std::int64_t now = GetServerTime();
    if (keepsDeviceProgress && call.account.clubId != clubId) {
        if (!call.account.clubId.empty()) Leave(call.state, call.accountId, now);
        ClubDeeds& deeds = call.state.clubs[clubId];
        const auto role = deeds.roles.find(formerAccount);
        if (role != deeds.roles.end()) deeds.roles[call.accountId] = role->second;
        if (deeds.founder == formerAccount) deeds.founder = call.accountId;
        Join(call.state, call.accountId, clubId, now);
    }
    Leave(call.state, formerAccount, now);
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

// Saves how many levels the player has won today, which clubs and tournaments need. `newState` comes from the device, and `account`
// still has the state from the last sync. The difference is what the player has won since then.
void AddWinsSinceLastSync(Account& account, const Json& newState) {
    constexpr std::size_t maxDays = 28;
    Account accountWithNewState;
    accountWithNewState.userData = newState;
    const int wins = SyncedPlayer(accountWithNewState).wins - SyncedPlayer(account).wins;
    account.syncedAt = GetServerTime();
    if (wins <= 0) return;
    account.winsByDay[account.syncedAt / day] += wins;
    if (account.winsByDay.size() > maxDays) account.winsByDay.erase(account.winsByDay.begin());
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
    for (const char* command : deviceCommands) sync.userData.erase(command);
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
    const bool isReplaced = sync.localProgressToBackup.is_object();   // the player has chosen the backend's state
    SettleClubs(call, !isReplaced);
    if (isReplaced) account.replacedData = std::move(sync.localProgressToBackup);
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
    std::string thirdPartyId, thirdPartyToken;
    bool removeLinkedAccount = false;
};

[[noreturn]] void RefuseAccount(const std::string& message) {
    throw HandledError(ErrorCodes::genericAccountError, message,
                       {{"errorType", "account Error"}, {"errorMessage", message}});
}

bool HasWon(const Account& account) {
    return account.userData.is_object() && ReadFurthestLevel(account.userData) > std::pair(0, 0);
}

// Moves the device to `accountId`, the account that already has the player's login. If the player has won levels on this
// device, the next sync asks which progress to keep.
void MoveTo(BackendCall& call, const std::string& accountId) {
    const std::string& device = call.identity;
    const std::string& formerAccountId = call.accountId;
    for (auto& [login, owner] : call.state.logins) {
        if (owner == formerAccountId) owner = accountId;   // the player's other logins lead to the same account from now on
    }
    call.state.arrivals.try_emplace(device, formerAccountId);   // until the player has chosen which progress to keep
    call.state.devices[device] = accountId;
}

// Returns true if the caller has proved that the login is theirs.
bool IsVerified(const BackendCall& call, const LoginParameters& login) {
    const auto verifier = call.backend.loginVerifiers.find(login.thirdPartyType);
    return verifier != call.backend.loginVerifiers.end() && verifier->second(login.thirdPartyId, login.thirdPartyToken);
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
    // If the account already has the login, no valid token is needed, because the game may have none after a restart.
    if (known != logins.end() && isMine(*known)) return {{"hasThirdPartyId", true}};
    if (!IsVerified(call, parameters)) {
        throw HandledError(ErrorCodes::thirdPartyLoginUnsuccessful, "The login can't be verified");
    }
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

const BackendFunction sendSNSToken("SendSNSToken", [](BackendCall& call) -> Json {
    call.account.pushToken = Engine::ReadText(call.parameters.at("token"));
    return nullptr;
});

const BackendFunction setPredictions("SetPredictions", [](BackendCall& call) -> Json {
    call.account.predictions = Engine::CheckType(call.parameters.at("predictions"), Json::value_t::object);
    return nullptr;
});

// Appends an entry to online-log.txt. If the file is larger than `maxBytes`, deletes the old entries first.
const BackendFunction onlineLogger("OnlineLogger", [](BackendCall& call) -> Json {
    constexpr std::uintmax_t maxBytes = 1'000'000;
    const auto path = GetServicesFolder() / "online-log.txt";
    std::error_code error;
    const bool isFull = std::filesystem::file_size(path, error) > maxBytes;   // also true if the file doesn't exist
    std::ofstream(path, isFull ? std::ios::trunc : std::ios::app) << call.parameters.at("log").dump() << '\n';
    return nullptr;
});

}  // namespace
}  // namespace Services
