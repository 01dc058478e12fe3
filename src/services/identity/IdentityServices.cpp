#include "services/identity/IdentityServices.h"

#include <algorithm>

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/core/Encoding.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Strings.h"
#include "engine/platform/Files.h"
#include "sdk/common/settings/ServiceHosts.h"
#include "services/SealedFile.h"

namespace Services {
namespace {

using Engine::Json;
using Engine::WebAnswer;

constexpr const char* stateFile = "login-service.json";

std::int64_t GetUnixSeconds() { return Engine::Clock::GetUnixMilliseconds() / 1000; }

// Players can log in with an account, for example of Google, as guests, or by the id of their phone (the "orbix"). Returns the account
// in such a request, for example "googleSignIn 1234", or an empty text if there is none. `kind` is the type of the account. The name of
// the field that contains its id depends on the type.
std::string FindAccount(const std::string& kind, const Json& request) {
    for (const char* field :
         {"deviceId", "accountId", "facebookId", "identityToken", "idToken", "authCode", "entityToken", "playerId"}) {
        const std::string account = request.value(field, "");
        if (!account.empty()) return kind + ' ' + account;
    }
    return "";
}

}  // namespace

// Splits a request into its parts, such as the path after "/v1" and the token, and lets the service answer it. Tests can simulate
// troubles, for example that there is no answer.
WebAnswer IdentityService::Answer(const Engine::WebRequest& request, const std::string& path) {
    return simulatedTroubles.Answer([&]() -> WebAnswer {
        Call call;
        constexpr std::string_view version = "/v1";
        const auto versionBegin = path.find(version), questionMark = path.find('?');
        if (versionBegin == path.npos) return {.status = 404};
        if (questionMark != path.npos) call.query = path.substr(questionMark + 1);
        const auto pathAfterVersion = std::string_view(path).substr(0, questionMark).substr(versionBegin + version.size());
        for (auto part : Engine::Split(pathAfterVersion, '/')) {
            if (!part.empty()) call.path.push_back(Engine::UnescapeUrl(part));
        }
        const std::string authorization = request.GetHeader("Authorization");
        if (authorization.starts_with("Bearer ")) call.token = authorization.substr(7);
        call.body = request.body.empty() ? Json::object() : Json::parse(request.body, nullptr, false);
        return call.body.is_object() ? Run(call) : WebAnswer{.status = 400};
    });
}

WebAnswer IdentityService::Reply(const Json& body, int status) { return {.status = status, .body = body.dump()}; }

LoginService::LoginService() : state(ReadState<State>(GetServicesFolder() / stateFile)) {}

void LoginService::Save() const {
    SaveState(GetServicesFolder() / stateFile, Engine::ToJson(state).dump());
}

// After a login, the game gets a token, which tells all services who the player is. This creates one in the usual format for such
// tokens (JSON Web Token): HEADER.CLAIMS.SIGNATURE. Only the claims are real. They also contain the ids of all accounts with which the
// player can log in. `seconds` is how long the token is valid.
std::string LoginService::MakeToken(const std::string& player, int seconds) const {
    Json claims = {{"sub", player}, {"exp", GetUnixSeconds() + seconds}};
    for (auto& [account, owner] : state.players) {
        if (owner != player) continue;
        const auto blank = account.find(' ');   // as in "facebook 1234"
        const std::string kind = account.substr(0, blank), id = account.substr(blank + 1);
        // The game expects these names. "orbix" is the id of a phone.
        const std::string listName = kind == "facebook" ? "fbIds" : kind == "orbix" ? "orbixs" : kind + "Ids";
        claims[listName].push_back(id);
    }
    return "header." + Engine::ToBase64(claims.dump()) + ".signature";
}

// Returns the id of the player who has got this token from MakeToken(), or an empty text if the token isn't valid or has expired.
std::string LoginService::FindPlayer(const std::string& token) const {
    const auto parts = Engine::Split(token, '.');   // header, claims, signature
    if (parts.size() != 3) return "";
    const Json claims = Json::parse(Engine::FromBase64(std::string(parts[1])), nullptr, /*allow_exceptions=*/false);
    const bool isValid = claims.is_object() && claims.value("exp", std::int64_t(0)) > GetUnixSeconds();
    return isValid ? claims.value("sub", "") : "";
}

// Handles "auth/refresh", and for each kind of account "auth/KIND/login", "auth/KIND/link" and "auth/KIND/unlink". "unlinkId" does
// the same as "unlink", but the request contains the id of the account at Google, for example, instead of a proof. FindAccount()
// accepts both.
WebAnswer LoginService::Run(const Call& call) {
    if (call.path.size() < 2 || call.path[0] != "auth") return {.status = 404};
    if (call.path[1] == "refresh") {
        const std::string player = FindPlayer(call.body.value("refreshToken", ""));
        if (player.empty()) return {.status = 401};
        return Reply({{"accessToken", MakeToken(player, tokenSeconds)}});
    }
    const std::string account = FindAccount(call.path[1], call.body);
    if (account.empty()) return {.status = 400};
    if (call.path.back() == "login") return LogIn(account);
    if (FindPlayer(call.token).empty()) return {.status = 401};
    if (call.path.back() == "link") return Link(account, call);
    if (call.path.back() == "unlink" || call.path.back() == "unlinkId") return Unlink(account, call);
    return {.status = 404};
}

// Returns tokens for the player to whom the account belongs. A new account gets a new player.
WebAnswer LoginService::LogIn(const std::string& account) {
    constexpr int refreshTokenSeconds = 30 * 24 * 3600;
    std::string& player = state.players[account];
    if (player.empty()) player = fmt::format("player-{}", ++state.count);
    Save();
    return Reply({{"accessToken", MakeToken(player, tokenSeconds)}, {"refreshToken", MakeToken(player, refreshTokenSeconds)}});
}

// Adds another account to the caller, so that they can also log in with that one. An account of another player is only taken over
// if the call has the option "force".
WebAnswer LoginService::Link(const std::string& account, const Call& call) {
    const std::string player = FindPlayer(call.token);   // never empty, because Run() has checked the token
    std::string& owner = state.players[account];
    const bool belongsToOther = !owner.empty() && owner != player;
    if (belongsToOther && !call.body.value("force", false)) {
        return Reply({{"result", "ACCOUNT_LINKED_TO_ANOTHER_PLAYER"}, {"conflictingPlayer", owner}});
    }
    owner = player;
    Save();
    return Reply({{"result", "LINKED"}, {"accessToken", MakeToken(player, tokenSeconds)}});
}

// Removes one of the caller's accounts. They can't remove the last one, because they couldn't log in any more.
WebAnswer LoginService::Unlink(const std::string& account, const Call& call) {
    constexpr int badRequest = 400, conflict = 409;
    const std::string player = FindPlayer(call.token);
    const auto found = state.players.find(account);
    if (found == state.players.end() || found->second != player) return {.status = badRequest};
    const auto accountCount = std::ranges::count_if(state.players, [&](auto& each) { return each.second == player; });
    if (accountCount == 1) return {.status = conflict};
    state.players.erase(found);
    Save();
    return Reply({{"accessToken", MakeToken(player, tokenSeconds)}});
}

// Handles "serverTime" and "options/idType/TYPE/id/ID". The latter saves the player's privacy options, and returns all of them. ID
// is the id of the player's phone or of their Facebook account. TYPE says which, but isn't needed here, because all ids differ.
WebAnswer ComplianceServer::Run(const Call& call) {
    if (call.path.size() == 1 && call.path[0] == "serverTime") {
        return Reply({{"serverTime", Engine::Clock::GetUnixMilliseconds()}});
    }
    if (call.path.size() != 5 || call.path[0] != "options") return {.status = 404};
    Json& savedOptions = options[call.path[4]];
    if (savedOptions.is_null()) savedOptions = Json::object();
    if (call.body.contains("options")) savedOptions.update(call.body["options"]);
    return Reply({{"options", savedOptions}});
}

// Simulates the server that checks texts of the player for bad words, before other players can see them.
WebAnswer ModerationServer::Run(const Call& call) {
    constexpr int unauthorized = 401, notFound = 404;
    const bool isLoggedIn = !logins.FindPlayer(call.token).empty();
    if (!isLoggedIn) return {.status = unauthorized};
    if (call.path.empty()) return {.status = notFound};
    // Players can also report a text of somebody else. Here, nobody reads these reports.
    if (call.path[0] == "reports") return Reply(Json::object());
    // Testers can simulate that the server can't check texts now.
    if (isFallingBack) return Reply({{"result", "Fallback"}, {"message", "Please try again later"}});
    const std::string text = call.body.value("content", call.path.back());   // short texts, such as names, are in the address
    return Reply({{"result", IsClean(text) ? "Valid" : "Invalid"}});
}

bool ModerationServer::IsClean(std::string text) const {
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return std::ranges::none_of(badWords, [&](auto& word) { return text.find(word) != text.npos; });
}

IdentityServices& IdentityServices::Get() {
    static IdentityServices services;
    return services;
}

// The game asks four servers about the player: one logs them in, two know their privacy choices, and one checks their texts for bad
// words. Lets built-in services answer these requests, unless the settings name real servers.
void IdentityServices::Install() {
    using Vantor::CommonSdk::ServiceHosts;
    const bool hasRealServers = ServiceHosts::Get().serviceDomain != ServiceHosts::simulatedDomain;
    if (hasRealServers) return;
    const auto serve = [](const char* beginning, auto getService) {
        Engine::WebRequest::Serve(beginning, [getService](const auto& request, const std::string& path) {
            return getService(Get()).Answer(request, path);
        });
    };
    // These are only the beginnings of the addresses. The rest depends on the settings.
    serve("https://auth-", [](IdentityServices& all) -> IdentityService& { return all.logins; });
    serve("https://compliance-", [](IdentityServices& all) -> IdentityService& { return all.compliance; });
    serve("https://ccpa.", [](IdentityServices& all) -> IdentityService& { return all.ccpa; });
    serve("https://profanity-filter-", [](IdentityServices& all) -> IdentityService& { return all.moderation; });
}

}  // namespace Services
