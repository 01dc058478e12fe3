#pragma once

#include <string>
#include <vector>

#include "engine/core/Log.h"
#include "game/foundation/logging/Logger.h"

namespace Corvex {

struct LogStackFrame {
    explicit LogStackFrame(std::string_view line);

    std::string rawData;   // "Corvex::GameModel::Shuffle"
    bool isRelevant;       // the game's own code
    bool isHidden;         // what logs and asserts
};

// One line of the engine's log, classified.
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
    bool ignoreLog = false;                 // noise, or said once already

    const LogStackFrame* GetFirstRelevantStackFrame() const;
    std::string GetFormattedCallstack() const;   // six lines at most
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
