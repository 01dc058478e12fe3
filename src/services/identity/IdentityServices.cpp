#include "services/identity/IdentityServices.h"

#include <algorithm>

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/core/Encoding.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Strings.h"
#include "sdk/common/settings/ServiceHosts.h"
#include "sdk/orbix/OrbixService.h"

namespace Services {
namespace {

using Engine::Json;
using Engine::WebAnswer;

std::int64_t GetUnixSeconds() { return Engine::Clock::GetUnixMilliseconds() / 1000; }

}  // namespace

// Splits a request into its parts, such as the path after "/v1" and the token, and lets the service answer it. Tests can simulate
// troubles, for example that there is no answer.
WebAnswer IdentityService::Answer(const Engine::WebRequest& request, const std::string& path) {
    return simulatedTroubles.Answer([&]() -> WebAnswer {
        Call call;
        constexpr std::string_view version = "/v1";
        const auto versionBegin = path.find(version), questionMark = path.find('?');
        if (versionBegin == path.npos) return {.status = 404};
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

// After a login, the game gets a token, which tells all services who the player is. This creates one in the usual format for such
// tokens (JSON Web Token): HEADER.CLAIMS.SIGNATURE. Only the claims are real. `seconds` is how long the token is valid.
std::string LoginService::MakeToken(const std::string& guestId, int seconds) {
    const std::string deviceId = Vantor::OrbixSdk::OrbixService::GetService().GetOrbix();
    const Json claims = {{"sub", "player-" + guestId},
                         {"exp", GetUnixSeconds() + seconds},
                         {"guestIds", Json::array({guestId})},
                         {"orbixs", Json::array({deviceId})}};   // so the game needn't tell the server on which device the player is
    return "header." + Engine::ToBase64(claims.dump()) + ".signature";
}

// Returns the id of the guest who has got this token from MakeToken(), or an empty text if the token isn't valid or has expired.
std::string LoginService::FindGuest(const std::string& token) {
    const auto parts = Engine::Split(token, '.');   // header, claims, signature
    if (parts.size() != 3) return "";
    const Json claims = Json::parse(Engine::FromBase64(std::string(parts[1])), nullptr, /*allow_exceptions=*/false);
    const bool isValid = claims.is_object() && claims.value("exp", std::int64_t(0)) > GetUnixSeconds();
    return isValid ? claims["guestIds"][0].get<std::string>() : "";
}

// Handles "auth/guest/login" and "auth/refresh".
WebAnswer LoginService::Run(const Call& call) {
    constexpr int refreshTokenSeconds = 30 * 24 * 3600;
    if (call.path == std::vector<std::string>{"auth", "guest", "login"}) {
        const std::string guestId = call.body.value("deviceId", "");
        return Reply({{"accessToken", MakeToken(guestId, tokenSeconds)}, {"refreshToken", MakeToken(guestId, refreshTokenSeconds)}});
    }
    if (call.path == std::vector<std::string>{"auth", "refresh"}) {
        const std::string guestId = FindGuest(call.body.value("refreshToken", ""));
        if (guestId.empty()) return {.status = 401};
        return Reply({{"accessToken", MakeToken(guestId, tokenSeconds)}});
    }
    return {.status = 404};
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
    const bool isLoggedIn = !LoginService::FindGuest(call.token).empty();
    if (!isLoggedIn) return {.status = unauthorized};
    if (call.path.empty()) return {.status = notFound};
    // Players can also report a text of somebody else. Here, nobody reads these reports.
    if (call.path[0] == "reports") return Reply(Json::object());
    const std::string text = call.body.value("content", call.path.back());   // short texts, such as names, are in the address
    return Reply({{"result", IsClean(text) ? "Valid" : "Invalid"}});
}

bool ModerationServer::IsClean(std::string text) {
    constexpr const char* badWords[] = {"damn", "idiot", "stupid"};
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
