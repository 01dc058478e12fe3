#include "sdk/analytics/EventValidator.h"

#include "engine/core/JsonRecord.h"
#include "engine/platform/WebRequest.h"
#include "sdk/analytics/AnalyticsService.h"

namespace Vantor::AnalyticsSdk {
namespace {

using namespace CommonSdk;

const Logger& log = LoggerManager::GetLogger(EventValidator::logCategory);

struct ValidatorResult {
    std::string severity;   // "Error", "Warn", "Info" or "Debug"
    std::string message, validatorBundle, validatorName;
    std::vector<std::string> keys;
};
struct ValidatorResults {
    int total = 0, infos = 0, errors = 0, warns = 0;
    std::vector<ValidatorResult> results;
};

// Logs the problems that the validation service has found in an event.
void LogFindings(const std::string& reply, const std::string& eventName) {
    for (const auto& result : Engine::FromJson<ValidatorResults>(Engine::Json::parse(reply)).results) {
        const LogLevel level = Engine::FromName<LogLevel>(result.severity).value_or(LogLevel::None);   // None isn't logged
        log.Log(level, {}, fmt::format("Event Validation {}: {}\n{}", result.severity, eventName, Engine::ToJson(result).dump()));
    }
}

}  // namespace

// Sends a copy of each event to the validation service, in the same binary format that the analytics collector gets.
void EventValidator::Init(const std::string& endpoint) {
    const bool hasLogLevel = LoggerManager::GetCategories().contains(logCategory);   // for example from AnalyticsService
    if (!hasLogLevel) LoggerManager::AddCategory(logCategory, LogLevel::Debug);
    const auto mayWarn = std::make_shared<bool>(true);   // false after a warning, until the service responds again
    AnalyticsService::GetService().onEventSent.Add([endpoint, mayWarn](const SentEvent& event) {
        const auto request = Engine::WebRequest::Make("POST", endpoint + "/event/validate");
        request->body = event.bytes;
        request->timeout = 60;
        request->headers["Content-Type"] = fmt::format("x-vantor-avro/{}", event.schemaId);
        request->Send([mayWarn, name = event.recordName](const Engine::WebRequest& done) {
            const bool isSuccess = done.GetStatus() >= 200 && done.GetStatus() < 300;
            if (isSuccess) LogFindings(done.GetResponse(), name);
            if (!isSuccess && *mayWarn) {
                Engine::Log::Warning("Analytics event validation service is not responding: {}", done.GetStatus());
            }
            *mayWarn = isSuccess;
        });
    });
}

}  // namespace Vantor::AnalyticsSdk
