#include "game/backend/OnlineLogger.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/foundation/extensions/JsonDataExtension.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Engine::Json;
using Engine::Preferences;

REGISTER_COMPONENT(OnlineLogger)

namespace {

constexpr const char* cachedLogsKey = "CachedLogs";
constexpr std::string_view ignoredErrors[] = {"Argument cannot be null. Parameter name: baseStream"};
constexpr std::string_view temporaryErrors[] = {"no Internet Connection Error", "Credentials not ready"};

std::string Write(const Json& json) { return json.dump(-1, ' ', false, Json::error_handler_t::replace); }

void LogOutcomeLocally(std::string_view type, std::string_view text, const Json& log) {
    Engine::Log::Info("OnlineLogger {}: {}\nOf parameters: {}", type, text, Write(log));
}

// Returns the exception that has caused `error`, or null.
std::exception_ptr GetInner(const std::exception& error) {
    const auto* nested = dynamic_cast<const std::nested_exception*>(&error);
    return nested ? nested->nested_ptr() : nullptr;
}

}  // namespace

// Describes an exception for the log, with the exceptions that have caused it.
Json OnlineLogger::ConvertExceptionToJsonData(std::exception_ptr exception) {
    if (!exception) return nullptr;
    try {
        std::rethrow_exception(exception);
    } catch (const std::exception& error) {
        return {{"message", error.what()},
                {"stackTrace", Engine::CurrentStackTrace()},   // of this call, because exceptions don't contain theirs
                {"innerException", ConvertExceptionToJsonData(GetInner(error))}};
    } catch (...) {
        return {{"message", Engine::DescribeError(exception)}, {"stackTrace", ""}, {"innerException", nullptr}};
    }
}

// Returns true for errors that are known and harmless, so that the backend needn't get them. If the entry contains an exception,
// the exception's message decides, otherwise the entry's own.
bool OnlineLogger::CheckDoNotLog(const Json& log) {
    if (!log.is_object()) return false;
    const Json exception = log.value("exception", Json());
    const Json& source = exception.is_object() && exception.contains("message") ? exception : log;
    const std::string message = source.contains("message") ? Write(source["message"]) : "";
    return std::ranges::any_of(ignoredErrors, [&](auto phrase) { return message.find(phrase) != message.npos; });
}

void OnlineLogger::EnqueueLog(Json log) {
    if (log.is_null() || CheckDoNotLog(log)) return;
    std::scoped_lock lock(locker);
    queue.push_back(std::move(log));
}

// Loads the entries that the last run couldn't send, so that they are sent now. Entries that can't be read stay on the device until
// OnDestroy() replaces them.
void OnlineLogger::OnCreate() {
    const auto lambda = DataFramework::Get<AWSCognitoLambda>();
    ASSERT_PRESENT(lambda);
    backend = lambda;
    if (!Preferences::Has(cachedLogsKey)) return;
    Engine::Guard([this] {
        const auto logs = Engine::FromJson<std::vector<Json>>(Json::parse(Preferences::GetText(cachedLogsKey)));
        std::scoped_lock lock(locker);
        queue.insert(queue.end(), logs.begin(), logs.end());
        Preferences::Delete(cachedLogsKey);
    }, "while reading the log entries of the last run");
}

// Saves the entries that weren't sent, for the next start.
void OnlineLogger::OnDestroy() {
    std::scoped_lock lock(locker);
    if (queue.empty()) {
        Preferences::Delete(cachedLogsKey);
    } else {
        Engine::Guard([this] { Preferences::SetText(cachedLogsKey, Write(Json(queue))); });
    }
}

void OnlineLogger::OnUpdate() {
    const auto logs = TakeEntriesToSend();
    if (logs.empty() || !GetConfiguration().useOnlineLogger) return;   // drops them if the configuration doesn't want them
    for (const Json& log : logs) Send(log);
}

// Moves all entries out of the queue, to send them to the backend. As long as they can't be sent, the result is empty.
std::deque<Json> OnlineLogger::TakeEntriesToSend() {
    std::scoped_lock lock(locker);
    // The backend accepts no other calls before it has sent the game's configuration.
    const bool doesBackendAcceptCalls = backend && backend->HasFinishedGetConfiguration();
    if (queue.empty() || !doesBackendAcceptCalls) return {};
    const auto network = DataFramework::Get<NetworkReachabilityChecker>()->GetLastState();
    if (network == Engine::NetworkReachability::NotReachable) return {};
    return std::exchange(queue, {});
}

// Sends an entry to the backend. If that fails because of a temporary error, the entry goes back into the queue.
void OnlineLogger::Send(const Json& log) {
    const auto retryIfTemporary = [log, self = Engine::Hold(this)](std::string_view error) {
        if (std::ranges::count(temporaryErrors, error) > 0) self->EnqueueLog(log);
    };
    backend->OnlineLoggerAsync(
        {{"log", log}},
        {.onResult = [log](const Json& result) { LogOutcomeLocally("result", Write(result), log); },
         .onFailure =
             [log, retryIfTemporary](const ComposedErrorCode& failure) {
                 if (const auto& exception = failure.originCFException) {
                     LogOutcomeLocally("exception", exception->what(), log);
                     return retryIfTemporary(exception->what());
                 }
                 const Json& error = failure.originJsonData;
                 LogOutcomeLocally("error", Write(error), log);
                 retryIfTemporary(Extension::JsonDataExtension::GetStringValue(error, "errorType").value_or(""));
             }});
}

}  // namespace Corvex
