#include "game/foundation/logging/Logger.h"

#include <atomic>
#include <deque>
#include <thread>

#include "engine/core/Enum.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/LogInfo.h"

namespace Corvex {
namespace {

using Engine::LogType;
using enum Logger::LogCode;

constexpr std::size_t maxMessagesToKeep = 100;

constexpr Logger::LogCode warnings[] = {
    SystemLowMemoryWarning, ConsumableTypeUnknown, TimeSettingDiscrepancy, AdIdNotFetchable,
    FirebaseDependenciesMissing, BillingDisabled, WWWLoadSpriteError, FBConnectionError, FBInvalidOrExpiredError,
    FBAppRequestReceivedError, FbNotLoggedInAtLoginSuccess, LambdaHandledError, LambdaTimeOutError,
    LambdaOutOfSyncError, LambdaUpdateVersionError, AWSSimpleNotificationFailedToRegister,
    TileSetEventNoLevelFoundForWinChance, NoSolvableLevelConfig, BackupLoaded, ClientOutOfSyncError,
    SolvableConfigNotFound, AvroSerializationException, UserDataSelfRepair, AdMobAdapterInitializationError,
    InvalidDataCreatedAt, NotNullGiftBox, SystemLanguageNotSupported, InterstitialSmartAd, RewardedSmartAd
};
constexpr Logger::LogCode errors[] = {
    ReceiptParseFail, UserDataSyncFail, RequestParseError, EncryptedJsonException, ResourceManagerUpdateReentered,
};
constexpr Logger::LogCode information[] = {AvroAnalyticsSendingError, CurlError};

struct Sink {   // a receiver of log entries, such as the crash reports
    std::shared_ptr<ILogger> logger;
    bool isBusy = false;
};

std::atomic<std::thread::id> mainThread;
std::atomic<bool> ignoresWarnings = false;

// Only used on the main thread.
std::deque<LogInfo> messageHistory;
std::deque<Sink> sinks;   // a deque keeps references valid if a sink adds another one while it is being called
bool isAddingLogger = false;

// Passes an entry of the log to a receiver, such as the crash reports. Returns its error message if it throws, otherwise an empty
// text.
std::string TryLog(const LogInfo& entry, Sink& sink) {
    if (sink.isBusy) return {};   // the receiver itself has logged this entry, and would call itself endlessly
    sink.isBusy = true;
    std::string error;
    try {
        sink.logger->Log(entry);
    } catch (...) {
        error = Engine::DescribeError(std::current_exception());
    }
    sink.isBusy = false;
    return error;
}

// Tells all receivers of the log (`sinks`) that one of them has thrown an exception.
void DeliverError(const std::string& error) {
    const LogInfo report("Exception in Logger.EngineLog: " + error, {}, LogType::Error, /*cameFromMainThread=*/true);
    const bool isRepeated = report.ignoreLog;   // LogInfo recognizes problems that are only reported once
    if (isRepeated) return;
    for (std::size_t i = 0; i < sinks.size(); ++i) TryLog(report, sinks[i]);   // an index, because receivers may add others
}

// Passes an entry of the log to all receivers (`sinks`), such as the crash reports. Also adds it to the history. Receivers that are
// added later get the entries in the history first.
void Deliver(const LogInfo& entry) {
    if (!isAddingLogger) {   // otherwise, AddLogger() is iterating over the history, which mustn't change then
        messageHistory.push_back(entry);
        if (messageHistory.size() > maxMessagesToKeep) messageHistory.pop_front();
    }
    for (std::size_t i = 0; i < sinks.size(); ++i) {   // an index stays valid if a receiver adds another one
        const std::string error = TryLog(entry, sinks[i]);
        if (!error.empty()) DeliverError(error);
    }
}

}  // namespace

// Returns whether a code is a warning, an error or just information. Returns nothing if that depends on the entry.
std::optional<LogType> Logger::GetLogType(LogCode code) {
    if (std::ranges::find(warnings, code) != std::end(warnings)) return LogType::Warning;
    if (std::ranges::find(errors, code) != std::end(errors)) return LogType::Error;
    if (std::ranges::find(information, code) != std::end(information)) return LogType::Log;
    return {};
}

void Logger::ListenToEngineLog() {
    static const int token = Engine::Log::AddListener(&EngineLog);
    static_cast<void>(token);
}

// Reports a problem of the game, such as a failed purchase. Writes it to the engine's log, which also contains the problems of the
// engine and of libraries. This class listens to that log, and passes all entries to receivers such as the crash reports. They need
// the code, so it is a part of the text.
void Logger::Log(LogCode identifier, const std::string& message, const std::string& details) {
    ListenToEngineLog();   // does nothing after the first time
    const LogType type = GetLogType(identifier).value_or(LogType::Error);
    const std::string code = Engine::ToName(identifier);
    Engine::Log::Write(type, fmt::format("[logCode:{}]:[logMessage:{}]:[logDetails:{}]", code, message, details));
}

void Logger::Start() {
    ListenToEngineLog();
    mainThread = std::this_thread::get_id();
}

bool Logger::IsMainThread() { return mainThread.load() == std::this_thread::get_id(); }
bool Logger::GetIgnoreWarnings() { return ignoresWarnings; }
void Logger::SetIgnoreWarnings(bool ignore) { ignoresWarnings = ignore; }

// Adds a receiver of log entries, and first passes the latest entries to it.
void Logger::AddLogger(std::shared_ptr<ILogger> logger) {
    ListenToEngineLog();
    const bool isAlreadyThere = std::ranges::find(sinks, logger, &Sink::logger) != sinks.end();
    Assertions::Assert::IsFalse(isAlreadyThere, "Loggers.Contains(logger)");
    if (!logger) return;
    Sink sink{std::move(logger)};
    isAddingLogger = true;   // if the receiver logs something itself, Deliver() doesn't change the history during this loop
    for (const LogInfo& entry : messageHistory) TryLog(entry, sink);
    isAddingLogger = false;
    sinks.push_back(std::move(sink));
}

// Called for each line in the engine's log, on any thread. The receivers are only called on the main thread.
void Logger::EngineLog(const std::string& message, const std::string& stack, LogType type) {
    if (type == LogType::Warning && ignoresWarnings) return;
    const bool isMainThread = IsMainThread();
    const LogInfo entry(message, stack, type, isMainThread);
    const bool isRepeated = entry.ignoreLog;   // LogInfo recognizes problems that are only logged the first time
    if (isRepeated) return;
    if (isMainThread) {
        Deliver(entry);
    } else if (MainThreadDispatcher::IsPresent()) {
        MainThreadDispatcher::Enqueue([entry] { Deliver(entry); });
    }   // otherwise, the game has just started or is ending, and the entry is lost
}

}  // namespace Corvex
