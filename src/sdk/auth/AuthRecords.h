#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Json.h"

#include <nlohmann/json.hpp>

namespace Vantor::AuthSdk {

// The kinds of accounts that a player can have. The service writes them "guest", "googlePlay".
enum class AccountType { Guest, Facebook, Apple, GooglePlay, Cognito, PlayFab, GoogleSignIn, AppleGameCenter };
std::string GetPath(AccountType type);

// Proves an account to the auth service. What it holds is secret, and for no log.
struct AuthCredentials {
    std::optional<AccountType> type;   // none: it is the device itself
    std::vector<std::string> path;     // of the kind, in the service's addresses
    Engine::Json proof;                // the members of the request; of guests and devices the SDK fills them in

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

    std::string Describe() const;      // the kind alone: "guest"
};

// Names an account without proof.
struct AuthIdentity {
    AccountType type;
    std::string accountId;
};

struct PlayerInfo {
    bool isAuthenticated = false;      // else he is known from the last time
    std::string playerId;
    std::map<AccountType, std::vector<std::string>> accountIds;
    std::vector<std::string> orbixs;   // his devices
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
