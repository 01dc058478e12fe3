#pragma once

#include <fstream>
#include <mutex>
#include <string>

#include "game/foundation/logging/Logger.h"

namespace Corvex {

// A file in the player's data folder, begun anew. Nothing installs it: it is for hunting a fault.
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
