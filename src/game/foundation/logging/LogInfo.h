#pragma once

#include <string>
#include <vector>

#include "engine/core/Log.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {

struct LogStackFrame {
    explicit LogStackFrame(std::string_view line);

    std::string rawData;   // for example "Corvex::GameModel::Shuffle"
    bool isFromGame;       // true for the game's own code, and false for the engine and libraries
    bool isHidden;         // true for functions that log or assert
};

// A line of the engine's log, with its LogCode and call stack.
struct LogInfo {
    static constexpr int maxMessageLength = 100;
    static constexpr int maxDetailsLength = 100;

    LogInfo(const std::string& text, const std::string& stack, Engine::LogType type, bool cameFromMainThread,
            int maxTextLength = 200);

    bool cameFromMainThread;
    Engine::LogType type;
    std::string plainMessage;
    std::string engineCallStack;
    std::vector<LogStackFrame> callstack;   // innermost first
    Logger::LogCode logCode = {};
    std::string message;
    std::string details;
    bool ignoreLog = false;                 // true for repeated warnings that are only logged the first time

    const LogStackFrame* GetFirstRelevantStackFrame() const;
    std::string GetFormattedCallstack() const;   // at most 6 lines
    std::string GetPosition() const;
    std::string GetTruncatedMessage() const;
    std::string GetTruncatedDetails() const;
    std::string ToString() const;

private:
    void ParseMessage();
    bool ParseCodedLine();
    void SetCode(Logger::LogCode code, std::string newMessage, std::string newDetails = {});
};

}  // namespace Corvex
