#pragma once

#include <fstream>
#include <mutex>
#include <string>

#include "game/foundation/logging/Logger.h"

namespace Corvex {

// Writes all log entries to a new file in the player's data folder. The game doesn't use this class: add it with
// Logger::AddLogger() while you are debugging.
class LoggerFile : public ILogger {
public:
    LoggerFile(const std::string& filename, bool includeCallStacks);

    void Log(const LogInfo& logInfo) override;
    void Log(const std::string& text);

private:
    std::mutex mutex;
    std::ofstream file;
    bool includeCallStacks;
};

}  // namespace Corvex
