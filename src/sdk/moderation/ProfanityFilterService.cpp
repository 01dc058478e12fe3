#include "sdk/moderation/ProfanityFilterService.h"

#include "engine/core/Strings.h"
#include "sdk/auth/AuthService.h"
#include "sdk/common/injection/ServiceInjector.h"

namespace Vantor::ProfanityFilterSdk {
namespace {

using namespace CommonSdk;
using Engine::Json;

const VantorBuildInfo info("Vantor.ProfanityFilterSdk", "1.3.0", 1743689788086);

struct ProfanityFilterSettings : ServiceSettings {
    ProfanityFilterSettings() : ServiceSettings("profanity-filter", "v1") {}
};

class ProfanityFilterInjector : public ConfigurableServiceInjector<ProfanityFilterService, ProfanityFilterSettings> {
public:
    ProfanityFilterInjector()
        : ConfigurableServiceInjector(std::make_shared<ProfanityFilterSettings>(), [this] {
              return std::make_shared<ProfanityFilterService>(serviceSettings->GetServiceEndpoint(),
                                                              AuthSdk::AuthService::GetService().GetHttpService());
          }) {}
};

struct Reply {
    std::string result, message;
};

void Require(const std::string& text, const char* what) {
    if (text.empty()) throw std::invalid_argument(std::string(what) + " cannot be null or empty");
}

// Before other players can see a text, a web service checks it for bad words. This reads its reply, which contains the name or the
// number of a ValidationResultType. `text` and `kind`, for example "name", are only used in messages about the result.
ValidationResult ReadResult(const Reply& reply, const std::string& text, const char* kind) {
    const std::string word = Engine::ToLower(reply.result);
    const auto known = Engine::FindEnumValue<ValidationResultType>(word);
    const bool isNumber = !word.empty() && word.find_first_not_of("-0123456789") == word.npos;
    if (!known && isNumber) throw std::out_of_range("unknown result of a text check: " + word);
    // If the reply is neither a number nor a known name, the text counts as valid.
    const auto result = known.value_or(ValidationResultType::Valid);
    switch (result) {
        case ValidationResultType::Valid: return {result, fmt::format("The {} {} valid", kind, text)};
        case ValidationResultType::Invalid: return {result, fmt::format("The {} {} it not valid", kind, text)};
        case ValidationResultType::Fallback: return {result, reply.message};   // the service has its own message for this result
    }
    return {};
}

void CheckStatus(const HttpResponse<>& response, const char* errorMessage) {
    if (response.statusCode == 403) throw HttpServiceUnauthorizedException();
    if (response.statusCode != 200) throw std::runtime_error(errorMessage);
}

}  // namespace

void ProfanityFilterService::Init() {
    ScopedService::Init<ProfanityFilterService>([] { return std::make_shared<ProfanityFilterInjector>(); });
}
ProfanityFilterService& ProfanityFilterService::GetService() { return ScopedService::Get<ProfanityFilterService>(); }

Uri ProfanityFilterService::GetAddress(std::initializer_list<std::string_view> path) const {
    Uri address = endpoint;
    for (auto part : path) address = address.AddPathPart(part);
    return address;
}

// Asks the moderation service whether other players may read a text. `request` already contains the text. The other parameters are
// only used in the messages about the result.
ProfanityFilterService::Check ProfanityFilterService::Ask(const HttpRequest<Json>& request, const std::string& text,
                                                          const char* kind, const char* errorMessage) {
    HttpRequest<Json> privateRequest = request;
    privateRequest.isLoggingDisabled = true;   // the texts of players are private
    return http.Request<Reply>(privateRequest).Then([text, kind, errorMessage](const HttpResponse<Reply>& response) {
        CheckStatus(response, errorMessage);
        return ReadResult(response.body.value_or(Reply()), text, kind);
    });
}

ProfanityFilterService::Check ProfanityFilterService::CheckUserName(const std::string& name) {
    Require(name, "Name");
    return Ask({.uri = GetAddress({"usernames", name})}, name, "name", "Error while checking name");
}
ProfanityFilterService::Check ProfanityFilterService::CheckGuildName(const std::string& name) {
    Require(name, "Name");
    return Ask({.uri = GetAddress({"guilds", "name", name})}, name, "name", "Error while checking name");
}
ProfanityFilterService::Check ProfanityFilterService::CheckGuildDescription(const std::string& text) {
    Require(text, "Guild description");
    return Ask({.method = HttpRequestMethod::POST, .uri = GetAddress({"guilds", "description"}), .body = Json{{"content", text}}},
               text, "description", "Error while checking guild description");
}
ProfanityFilterService::Check ProfanityFilterService::CheckChatMessage(const std::string& text) {
    Require(text, "Chat message");
    return Ask({.method = HttpRequestMethod::POST, .uri = GetAddress({"chats", "message"}), .body = Json{{"content", text}}},
               text, "message", "Error while checking chat message");
}

// Sends a report to the moderation service. If it isn't accepted, the returned future fails with `errorMessage`.
ProfanityFilterService::Report ProfanityFilterService::Send(std::initializer_list<std::string_view> path, const Json& body,
                                                            const char* errorMessage) {
    const HttpRequest<Json> request{.method = HttpRequestMethod::POST, .uri = GetAddress(path), .body = body,
                                    .isLoggingDisabled = true};   // the texts of players are private
    return http.Send(request).Then([errorMessage](const HttpResponse<>& response) { CheckStatus(response, errorMessage); });
}

// Reports the name of another player to the moderation service.
ProfanityFilterService::Report ProfanityFilterService::ReportUsername(const std::string& text, const std::string& reason,
                                                                      const std::string& player) {
    Require(text, "text");
    Require(reason, "reason");
    Require(player, "offenderPlayerId");
    return Send({"reports", "users", "names"}, {{"text", text}, {"reason", reason}, {"playerId", player}});
}

// Reports a chat message of another player to the moderation service.
ProfanityFilterService::Report ProfanityFilterService::ReportChatMessage(const std::string& text, const std::string& reason,
                                                                         const std::string& messageId,
                                                                         const std::string& channelId,
                                                                         const std::string& player) {
    Require(text, "text");
    Require(reason, "reason");
    Require(messageId, "messageId");
    Require(channelId, "channelId");
    Require(player, "offenderPlayerId");
    return Send({"reports", "chats"}, {{"text", text}, {"reason", reason}, {"channelId", channelId},
                                       {"messageId", messageId}, {"playerId", player}},
                "Error while checking chat message");
}

// Reports the name of a guild to the moderation service.
ProfanityFilterService::Report ProfanityFilterService::ReportGuildName(const std::string& text, const std::string& reason,
                                                                       const std::string& guild) {
    Require(text, "text");
    Require(reason, "reason");
    Require(guild, "offenderGuildId");
    return Send({"reports", "guilds", "names"}, {{"text", text}, {"reason", reason}, {"guildId", guild}});
}

// Reports the description of a guild to the moderation service.
ProfanityFilterService::Report ProfanityFilterService::ReportGuildDescription(const std::string& text,
                                                                              const std::string& reason,
                                                                              const std::string& guild) {
    Require(text, "text");
    Require(reason, "reason");
    Require(guild, "offenderGuildId");
    return Send({"reports", "guilds", "descriptions"}, {{"text", text}, {"reason", reason}, {"guildId", guild}});
}

}  // namespace Vantor::ProfanityFilterSdk
