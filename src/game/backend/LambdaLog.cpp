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

// Logs an error, and returns its message. Connection errors only appear in the log once. After that, this only saves when the last
// one happened, because analytics adds that to the reports of other errors.
std::string Log(Logger::LogCode code, const std::string& message, const Json& details) {
    const bool isConnectionError = std::ranges::find(connectionCodes, code) != std::end(connectionCodes);
    if (isConnectionError) {
        const bool wasLogged = AnalyticsDataDispatcher::lastProblemTimes.contains(code);
        AnalyticsDataDispatcher::SaveProblemTime(code);
        if (wasLogged) return message;
    }
    Logger::Log(code, message, Write(details));
    return message;
}

// Called if the game has called a function of its server, and got no valid answer. Returns the code that the log shows for this
// failure.
Logger::LogCode GetCode(const CloudFrontException& exception) {
    // This text is in CloudFrontException::timeoutMessage, and in messages of the backend.
    const bool isTimeout = std::string_view(exception.what()).find("Request timeout") != std::string_view::npos;
    if (isTimeout) return LambdaTimeOutError;
    switch (exception.responseCode) {   // the HTTP status; 0 if there was no answer
        // With 100 ("Continue"), the real answer never came. With 200, the answer couldn't be read.
        case 0: case 100: case 200: return HttpError;
        case 500: case 502: return LambdaServerError;   // the function on the server has crashed, or its answer was invalid
        default: return LambdaException;
    }
}

}  // namespace

// Logs a fault of the backend, and returns its message. The backend's error code decides under which code of ours it appears.
std::string LambdaLog::UnhandledError(const Json& error) {
    constexpr std::string_view timeoutMessage = "System.Exception: 200:Request timeout";
    std::string message = JsonDataExtension::GetStringValue(error, "message").value_or("");
    const std::string code = JsonDataExtension::GetStringValue(error, "code").value_or("");
    const bool isTimeout = Engine::Trim(code).empty() && message.find(timeoutMessage) != message.npos;
    if (isTimeout) message = timeoutMessage;   // without the details that differ each time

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
