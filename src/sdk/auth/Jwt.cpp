#include "sdk/auth/Jwt.h"

#include <algorithm>

#include "engine/core/Encoding.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/ParseJson.h"
#include "engine/core/Random.h"
#include "engine/core/Strings.h"
#include "engine/platform/Files.h"
#include "sdk/common/executor/Errors.h"
#include "sdk/common/extensions/Bytes.h"
#include "sdk/common/logging/Logger.h"

namespace fs = std::filesystem;

namespace Vantor::AuthSdk {
namespace {

using CommonSdk::GetMessage;
using CommonSdk::LoggerManager;
using Engine::Json;

const CommonSdk::Logger& log = LoggerManager::GetLogger("Vantor.AuthSdk.JwtPayloadPersister");
const CommonSdk::Logger& guestLog = LoggerManager::GetLogger("Vantor.AuthSdk.Guest");

constexpr std::pair<const char*, AccountType> idClaims[] = {
    {"guestIds", AccountType::Guest},           {"fbIds", AccountType::Facebook},
    {"appleIds", AccountType::Apple},           {"googlePlayIds", AccountType::GooglePlay},
    {"cognitoIds", AccountType::Cognito},       {"playFabIds", AccountType::PlayFab},
    {"googleSignInIds", AccountType::GoogleSignIn}, {"appleGameCenterIds", AccountType::AppleGameCenter},
};

// Decodes the variant of Base64 that tokens use: without padding, and with two characters that are allowed in URLs.
std::string DecodeBase64Url(std::string text) {
    std::ranges::replace(text, '-', '+');
    std::ranges::replace(text, '_', '/');
    text.resize((text.size() + 3) / 4 * 4, '=');   // adds the padding, which makes the length a multiple of 4
    return Engine::FromBase64(text);
}

template <class T>
T GetClaim(const Json& claims, const char* name) {
    const auto found = claims.find(name);
    return found == claims.end() ? T() : Engine::FromJson<T>(*found);
}

// Creates a folder for tokens. Other users of the machine can't open it.
void MakePrivate(const fs::path& folder) {
    fs::create_directories(folder);
    fs::permissions(folder, fs::perms::owner_all);
}

}  // namespace

// A token has three parts, separated by dots. The second part contains the claims: what the token says about the player, as JSON.
// Error messages must not quote the token, because it is secret.
JwtPayload::JwtPayload(const std::string& newToken) : token(newToken) {
    const auto begin = token.find('.'), end = token.find('.', begin + 1);
    if (begin == token.npos || end == token.npos) throw std::invalid_argument("not a token");
    const auto checkTypesOfClaims = [this] {   // these functions throw if a type is wrong
        GetPlayer(/*isAuthenticated=*/false);
        GetExpiration();
    };
    try {
        claims = Engine::ParseJson(DecodeBase64Url(token.substr(begin + 1, end - begin - 1)));
        if (claims.is_object()) checkTypesOfClaims();
    } catch (const std::exception&) {
        throw std::invalid_argument("can't decode the token");
    }
    if (!claims.is_object()) throw std::invalid_argument("the token has no claims");
}

std::string JwtPayload::GetSubject() const { return GetClaim<std::string>(claims, "sub"); }
std::int64_t JwtPayload::GetExpiration() const {
    constexpr double latest = 1e12;
    return static_cast<std::int64_t>(std::clamp(GetClaim<double>(claims, "exp"), 0.0, latest) * 1000);
}

// Returns what the token says about its player: the player's id, accounts and devices.
PlayerInfo JwtPayload::GetPlayer(bool isAuthenticated) const {
    PlayerInfo player{isAuthenticated, GetSubject()};
    for (auto& [claim, type] : idClaims) {
        if (claims.contains(claim)) player.accountIds[type] = GetClaim<std::vector<std::string>>(claims, claim);
    }
    player.orbixs = GetClaim<std::vector<std::string>>(claims, "orbixs");   // the ids of the devices
    return player;
}

// Saves the player's token. At the next start of the game, it tells which player it was, even before the login.
void JwtPayloadPersister::Save(const JwtPayload& payload) {
    try {
        MakePrivate(folder);
        Engine::Files::Write(GetFile(), payload.GetToken());
        cached = payload;
    } catch (...) {
        log.Warn(fmt::format("Could not write token file {}: {}", GetFile().string(), GetMessage(std::current_exception())));
    }
}

// Returns the token of the last player, or an empty optional if there is none. A damaged file is deleted.
const std::optional<JwtPayload>& JwtPayloadPersister::Load() {
    if (cached) return cached;
    try {
        if (const auto token = Engine::Files::Read(GetFile())) cached.emplace(*token);
    } catch (...) {
        log.Warn("Error occurred decoding the JWT payload: " + GetMessage(std::current_exception()));
        std::error_code error;
        fs::remove(GetFile(), error);
    }
    return cached;
}

// Forgets which player was the last one, because they have logged out.
void JwtPayloadPersister::Clear() {
    std::error_code error;
    fs::remove(GetFile(), error);
    if (error) {   // the next start will still find the player in the file, so they stay known until then, too
        log.Warn(fmt::format("Could not delete token file {}: {}", GetFile().string(), error.message()));
    } else {
        cached.reset();
    }
}

// Returns the id of this device's guest account. It is created once, and then read from the file.
std::string GetGuestId(const fs::path& folder) {
    const fs::path file = folder / "guest-id";
    std::string id;
    try {
        id = Engine::Files::Read(file).value_or("");
        const bool isIntact = CommonSdk::IsGuid(Engine::Trim(id));   // the file can be empty or damaged after a crash
        if (isIntact) return id;   // with white space, if there is any: the server knows the guest by exactly this text
        id = Engine::Random::MakeGuid();
        MakePrivate(folder);
        Engine::Files::Write(file, id);
    } catch (...) {
        guestLog.Error(std::current_exception(),
                       fmt::format("Failed to read/write the guest id file '{}', using random id", file.string()));
        if (id.empty()) id = Engine::Random::MakeGuid();
    }
    return id;
}

}  // namespace Vantor::AuthSdk
