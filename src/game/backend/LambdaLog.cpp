#include "game/backend/LambdaLog.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/core/Strings.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {
namespace {

using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using Engine::Json;
using Extension::JsonDataExtension;
using enum Logger::LogCode;

constexpr std::pair<std::string_view, Logger::LogCode> unhandledCodes[] = {
    {"functionTimedOutError", LambdaTimeOutError}, {"ValidationException", DynamoDBValidationError},
    {"InternalServerError", LambdaServerError},    {"outOfSyncError", LambdaOutOfSyncError},
    {"updateVersionError", LambdaUpdateVersionError},
};
constexpr Logger::LogCode connectionCodes[] = {LambdaTimeOutError, HttpError};

std::string Write(const Json& json) { return json.dump(-1, ' ', false, Json::error_handler_t::replace); }

std::string Log(Logger::LogCode code, const std::string& message, const Json& details) {
    if (std::ranges::find(connectionCodes, code) != std::end(connectionCodes)) {
        const bool isKnown = AnalyticsDataDispatcher::loggedTimestamps.contains(code);
        AnalyticsDataDispatcher::LogTimeFor(code);
        if (isKnown) return message;
    }
    Logger::Log(code, message, Write(details));
    return message;
}

Logger::LogCode GetCode(const CloudFrontException& exception) {
    if (std::string_view(exception.what()).find("Request timeout") != std::string_view::npos) return LambdaTimeOutError;
    switch (exception.responseCode) {
        case 0: case 100: case 200: return HttpError;
        case 500: case 502: return LambdaServerError;
        default: return LambdaException;
    }
}

}  // namespace

std::string LambdaLog::UnhandledError(const Json& error) {
    constexpr std::string_view timeout = "System.Exception: 200:Request timeout";
    std::string message = JsonDataExtension::GetStringValue(error, "message").value_or("");
    const std::string code = JsonDataExtension::GetStringValue(error, "code").value_or("");
    if (Engine::Trim(code).empty() && message.find(timeout) != message.npos) message = timeout;

    const auto found = std::ranges::find(unhandledCodes, code, [](auto& entry) { return entry.first; });
    return Log(found != std::end(unhandledCodes) ? found->second : LambdaUnhandledError, message, error);
}

std::string LambdaLog::HandledError(const Json& error) {
    const bool isOutOfSync = JsonDataExtension::GetStringValue(error, "code") == "outOfSyncError";
    return Log(isOutOfSync ? ClientOutOfSyncError : LambdaHandledError,
               JsonDataExtension::GetStringValue(error, "message").value_or(""), error);
}

std::string LambdaLog::Exception(const std::string& functionPath, const CloudFrontException& exception) {
    Json details = {{"_lambda", functionPath}, {"responseCode", exception.responseCode}};
    if (!Engine::Trim(exception.responseText).empty()) details["responseText"] = exception.responseText;
    return Log(GetCode(exception), exception.what(), details);
}

}  // namespace Corvex
