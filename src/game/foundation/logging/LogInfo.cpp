#include "game/foundation/logging/LogInfo.h"

#include <algorithm>
#include <mutex>
#include <ranges>
#include <set>

#include "engine/core/Encoding.h"
#include "engine/core/Enum.h"

namespace Corvex {
namespace {

using LogCode = Logger::LogCode;

struct KnownMessage {
    std::string_view text;
    LogCode code;
};

constexpr KnownMessage knownBeginnings[] = {
    {"FB.Init() has already been called. You only need to call this once and only once.", LogCode::FacebookWarning},
    {"*** [Play Games Plugin DLL]", LogCode::GooglePlayGamesError},
    {"!!! [Play Games Plugin 0.10.09]", LogCode::GooglePlayGamesError},
    {"new_app", LogCode::FirebaseMysteryError},
    {"Screen position out of view frustum", LogCode::EngineScreenPositionOutOfFrustrum},
    {"An exception occurred when pause session.", LogCode::EnginePauseSessionError},
    {"[logCode:BackupException]", LogCode::BackupException},
    {"Coroutine couldn't be started", LogCode::EngineRoutineError},
    {"Camera to copy from must not be null", LogCode::EngineCameraError},
    {"Mismatched serialization in the builtin class ", LogCode::EngineSerializationError},
    {"-------- GLSL link failed", LogCode::GLSLLinkFail},
    {"Cannot create FMOD2", LogCode::EngineSoundInstanceError},
    {"Caught SerializationException reading from /storage/emulated/0/Android/data/"
     "com.corvexplay.lanternharbor/files/analytics-events/avro/", LogCode::AvroSerializationException},
    {"Caught SerializationException reading from /storage/emulated/0/Android/data/"
     "com.corvexplay.lanternharbor.develop/files/analytics-events/avro/", LogCode::AvroSerializationException},
    {"Remote Config: Fetch encountered an error", LogCode::RemoteConfigFetchError},
    {"Could not allocate memory: System out of memory!", LogCode::SystemOutOfMemoryError},
    {"Curl error", LogCode::CurlError},
    {"Exception: Reentering the Update method is not allowed. This can happen when calling WaitForComplet",
     LogCode::ResourceManagerUpdateReentered},
};

constexpr std::string_view glyphWarnings[] = {"Character with ASCII value of ", "The character with Unicode value"};

constexpr KnownMessage knownParts[] = {
    // AvroAnalyticsSendingError isn't reported to analytics, because sending it would fail as well.
    {"Vantor.AnalyticsSdk.AnalyticsSender.", LogCode::AvroAnalyticsSendingError},
    {"Vantor.CommonSdk.Logging", LogCode::AvroAnalyticsSendingError},
    {"Vantor.CcpaSdk", LogCode::AvroAnalyticsSendingError},
    {"Error while downloading Asset Bundle", LogCode::AssetBundleDownloadFail},
};

// Functions that repeat the same warning endlessly. Only their first warning is logged.
constexpr std::string_view functionsWithOneWarning[] = {"Engine::InputField::"};

constexpr LogCode oneTimeCodes[] = {
    LogCode::EngineScreenPositionOutOfFrustrum, LogCode::GLSLLinkFail, LogCode::EngineSoundInstanceError,
    LogCode::SystemLowMemoryWarning, LogCode::GlyphWarning, LogCode::ResourceManagerUpdateReentered,
};

constexpr std::string_view hiddenFrames[] = {
    "Corvex::LogInfo", "Corvex::Logger", "Corvex::Assertions", "Engine::Log::", "Engine::CurrentStackTrace",
};

bool BeginsWithOneOf(std::string_view text, std::span<const std::string_view> beginnings) {
    return std::ranges::any_of(beginnings, [&](std::string_view beginning) { return text.starts_with(beginning); });
}

// Returns false when called with a value for the first time, and true after that. Thread-safe.
template <class T>
bool WasSeenBefore(const T& what) {
    static std::mutex mutex;
    static std::set<T> seen;
    std::scoped_lock lock(mutex);
    return !seen.insert(what).second;
}

// If a message comes from a function that repeats the same warning endlessly, returns the beginning of the function's name.
// Otherwise, returns an empty text.
std::string_view FindRepeatingFunction(const std::vector<LogStackFrame>& callstack) {
    const auto caller = std::ranges::find(callstack, false, &LogStackFrame::isHidden);   // skips functions that only log
    if (caller == callstack.end()) return {};
    for (const std::string_view beginning : functionsWithOneWarning) {
        if (caller->rawData.starts_with(beginning)) return beginning;
    }
    return {};
}

// Turns "void Corvex::Assert::AreEqual<int>(int, int)" into "Corvex::Assert::AreEqual<int>".
std::string_view GetFunctionName(std::string_view signature) {
    int depth = 0;
    std::size_t begin = 0;
    for (std::size_t i = 0; i < signature.size(); ++i) {
        const char c = signature[i];
        if (c == '<') ++depth;
        if (c == '>') --depth;
        if (depth > 0) continue;
        if (c == ' ') begin = i + 1;
        if (c == '(') return signature.substr(begin, i - begin);
    }
    return signature;
}

}  // namespace

LogStackFrame::LogStackFrame(std::string_view line) :
    rawData(GetFunctionName(line)),
    isFromGame(rawData.starts_with("Corvex")),
    isHidden(BeginsWithOneOf(rawData, hiddenFrames)) {}

// Prepares a line of the log for its receivers, such as crash reports. Adds the call stack if the line has none, and a code for the
// problem that it is about. Some problems are only reported once: from the second time on, `ignoreLog` is true.
LogInfo::LogInfo(const std::string& text, const std::string& stack, Engine::LogType type, bool cameFromMainThread,
                 int maxTextLength) :
    cameFromMainThread(cameFromMainThread), type(type), plainMessage(text), engineCallStack(stack) {
    if (Engine::CountUtf16Units(text) > maxTextLength) plainMessage = Engine::CutUtf16Units(text, maxTextLength) + "...";

    const std::string frames = stack.empty() ? Engine::CurrentStackTrace() : stack;
    for (const auto line : std::views::split(frames, '\n')) {
        callstack.emplace_back(std::string_view(line.begin(), line.end()));
    }

    ParseMessage();   // sets `logCode`
    const bool isOnlyReportedOnce = std::ranges::find(oneTimeCodes, logCode) != std::end(oneTimeCodes);
    if (isOnlyReportedOnce) ignoreLog = WasSeenBefore(logCode);
}

// Finds out which problem a message is about, and sets the problem's code. The game's own messages contain the code. Those of the
// engine and of libraries are recognized by their text.
void LogInfo::ParseMessage() {
    const bool containsCode = ParseCodedLine();   // also sets the code
    if (containsCode) return;
    for (const auto& [beginning, code] : knownBeginnings) {
        if (plainMessage.starts_with(beginning)) return SetCode(code, plainMessage);
    }
    if (BeginsWithOneOf(plainMessage, glyphWarnings)) {
        return SetCode(LogCode::GlyphWarning, "Missing glyph", plainMessage);
    }
    for (const auto& [part, code] : knownParts) {
        if (plainMessage.find(part) != std::string::npos) return SetCode(code, plainMessage);
    }
    const std::string_view repeatingFunction = FindRepeatingFunction(callstack);
    if (repeatingFunction.empty()) return SetCode(LogCode::None, plainMessage);
    // Drops the message from the second time on. It gets no code, because the call stack already tells which warning it is.
    ignoreLog = WasSeenBefore(repeatingFunction);
}

// Parses "[logCode:BackupException]:[logMessage:…]:[logDetails:…]". Returns false if the line doesn't have this form. If a
// separator occurs several times, the last one counts.
bool LogInfo::ParseCodedLine() {
    constexpr std::string_view codeMark = "[logCode:", messageMark = "]:[logMessage:", detailsMark = "]:[logDetails:";
    const std::string_view line = plainMessage;
    if (!line.starts_with(codeMark) || !line.ends_with(']')) return false;
    const auto detailsAt = line.rfind(detailsMark);
    const auto messageAt = line.substr(0, detailsAt).rfind(messageMark);
    if (detailsAt == line.npos || messageAt == line.npos) return false;

    const std::string name(line.substr(codeMark.size(), messageAt - codeMark.size()));
    const auto code = Engine::FindEnumValue<LogCode>(name);
    logCode = code.value_or(LogCode::None);
    if (code) {
        message = line.substr(messageAt + messageMark.size(), detailsAt - messageAt - messageMark.size());
        details = line.substr(detailsAt + detailsMark.size(), line.size() - 1 - detailsAt - detailsMark.size());
    } else {
        message = line;   // the code is unknown, so show it together with the message
    }
    return true;
}

// Sets the code of this entry. Some codes are always errors or always warnings, however they were logged.
void LogInfo::SetCode(LogCode code, std::string newMessage, std::string newDetails) {
    logCode = code;
    message = std::move(newMessage);
    details = std::move(newDetails);
    type = Logger::GetLogType(code).value_or(type);
}

// Returns the function that has caused this entry: if possible one of the game, and not one that only logs.
const LogStackFrame* LogInfo::GetFirstRelevantStackFrame() const {
    const auto findFirst = [&](auto test) {
        const auto found = std::ranges::find_if(callstack, test);
        return found == callstack.end() ? nullptr : &*found;
    };
    if (const auto* frame = findFirst([](auto& each) { return each.isFromGame && !each.isHidden; })) return frame;
    if (const auto* frame = findFirst([](auto& each) { return !each.isHidden; })) return frame;
    return findFirst([](auto&) { return true; });
}

// Lists the innermost functions of the call stack. Leaves out those that only log, unless there are no others.
std::string LogInfo::GetFormattedCallstack() const {
    constexpr int maxFrames = 6;
    const auto listFrames = [&](bool withHidden) {
        const auto isWanted = [&](const LogStackFrame& frame) { return withHidden || !frame.isHidden; };
        std::string lines;
        for (auto& frame : callstack | std::views::filter(isWanted) | std::views::take(maxFrames)) {
            lines += frame.rawData + '\n';
        }
        return lines;
    };
    const std::string lines = listFrames(/*withHidden=*/false);
    const bool isBlank = lines.find_first_not_of('\n') == std::string::npos;   // functions without a known name are empty lines
    return isBlank ? listFrames(/*withHidden=*/true) : lines;
}

std::string LogInfo::GetPosition() const {
    const auto* frame = GetFirstRelevantStackFrame();
    return frame ? frame->rawData : std::string();
}

std::string LogInfo::GetTruncatedMessage() const { return Engine::CutUtf16Units(message, maxMessageLength); }
std::string LogInfo::GetTruncatedDetails() const { return Engine::CutUtf16Units(details, maxDetailsLength); }

std::string LogInfo::ToString() const {
    return fmt::format(
        "Type: {}\nLogCode: {}\nMessage: {}\nDetails: {}\n"
        "CameFromMainThread: {}\nPosition: {}\nEngineCallStack: {}\nCallStack: {}",
        Engine::ToName(type), Engine::ToName(logCode), message, details, cameFromMainThread ? "True" : "False",
        GetPosition(), engineCallStack, GetFormattedCallstack());
}

}  // namespace Corvex
