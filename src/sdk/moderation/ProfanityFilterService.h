#pragma once

#include "sdk/common/http/JsonHttpService.h"

namespace Vantor::ProfanityFilterSdk {

enum class ValidationResultType { Valid, Invalid, Fallback };
struct ValidationResult {
    ValidationResultType result = ValidationResultType::Valid;
    std::string message;
};

// Checks the player's texts before others can read them, and reports texts of others. Empty texts throw a std::invalid_argument.
class ProfanityFilterService {
public:
    static void Init();                            // call this after AuthService::Init()
    static ProfanityFilterService& GetService();   // throws if Init() wasn't called

    ProfanityFilterService(CommonSdk::Uri endpoint, std::shared_ptr<CommonSdk::IHttpService> httpService)
        : endpoint(std::move(endpoint)), http(std::move(httpService)) {}

    using Check = CommonSdk::IFuture<ValidationResult>;
    Check CheckUserName(const std::string& userName);
    Check CheckGuildName(const std::string& guildName);
    Check CheckGuildDescription(const std::string& guildDescription);
    Check CheckChatMessage(const std::string& message);

    // Report a text of another player or guild.
    using Report = CommonSdk::IFuture<>;
    Report ReportUsername(const std::string& text, const std::string& reason, const std::string& offenderPlayerId);
    Report ReportChatMessage(const std::string& text, const std::string& reason, const std::string& messageId,
                             const std::string& channelId, const std::string& offenderPlayerId);
    Report ReportGuildName(const std::string& text, const std::string& reason, const std::string& offenderGuildId);
    Report ReportGuildDescription(const std::string& text, const std::string& reason, const std::string& offenderGuildId);

private:
    CommonSdk::Uri GetAddress(std::initializer_list<std::string_view> path) const;
    Check Ask(const CommonSdk::HttpRequest<Engine::Json>& request, const std::string& text, const char* kind,
              const char* errorMessage);
    Report Send(std::initializer_list<std::string_view> path, const Engine::Json& body,
                const char* errorMessage = "Error while reporting");

    const CommonSdk::Uri endpoint;
    CommonSdk::JsonHttpService http;
};

}  // namespace Vantor::ProfanityFilterSdk
