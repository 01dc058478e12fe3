#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Json.h"

#include <nlohmann/json.hpp>

namespace Vantor::AuthSdk {

// The kinds of accounts that a player can have. GetPath() returns their names in URLs, for example "googlePlay".
enum class AccountType { Guest, Facebook, Apple, GooglePlay, Cognito, PlayFab, GoogleSignIn, AppleGameCenter };
std::string GetPath(AccountType type);

// Proves to the auth service that an account belongs to the player. Don't log `proof`, because it is secret.
struct AuthCredentials {
    std::optional<AccountType> type;   // empty if the credentials identify the device, not an account
    std::vector<std::string> path;     // the account type in URLs, for example {"facebook", "classic"}
    Engine::Json proof;                // body of the request; AuthService fills it in for guests and devices

    static AuthCredentials Guest();
    static AuthCredentials Device();
    static AuthCredentials FacebookClassic(const std::string& accessToken, const std::string& facebookId);
    static AuthCredentials FacebookLimitedLogin(const std::string& accessToken, const std::string& facebookId);
    static AuthCredentials GooglePlay(const std::string& authCode);
    static AuthCredentials GoogleSignIn(const std::string& idToken);
    static AuthCredentials Apple(const std::string& identityToken);
    static AuthCredentials Cognito(const std::string& identityToken);
    static AuthCredentials PlayFab(const std::string& titleId, const std::string& entityToken);

    struct GameCenterProof {
        std::string playerId, publicKeyUrl, signature, salt;
        std::int64_t timestamp = 0;
        std::string teamPlayerId, bundleIdentifier;
    };
    static AuthCredentials AppleGameCenter(const GameCenterProof& proof);

    std::string Describe() const;      // the path, for example "guest"
};

// An account, without a proof that it belongs to the player.
struct AuthIdentity {
    AccountType type;
    std::string accountId;
};

struct PlayerInfo {
    bool isAuthenticated = false;      // false if the player is only known from the last session
    std::string playerId;
    std::map<AccountType, std::vector<std::string>> accountIds;
    std::vector<std::string> orbixs;   // the ids of the player's devices
};
using PlayerInfoPointer = std::shared_ptr<const PlayerInfo>;

enum class LoginResultStatus { Success, InvalidCredentials };
struct LoginResult {
    LoginResultStatus status = LoginResultStatus::Success;
    PlayerInfoPointer playerInfo = {};
};

enum class LinkResultStatus { Success, AccountLinkedToAnotherPlayer, InvalidCredentials };
struct LinkResult {
    LinkResultStatus status = LinkResultStatus::Success;
    std::string conflictingPlayerId = {};
    PlayerInfoPointer playerInfo = {};
};

enum class UnlinkResultStatus { Success, InvalidCredentials, LastAccount };
struct UnlinkResult {
    UnlinkResultStatus status = UnlinkResultStatus::Success;
    PlayerInfoPointer playerInfo = {};
};

}  // namespace Vantor::AuthSdk
