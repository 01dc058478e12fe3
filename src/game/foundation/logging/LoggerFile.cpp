#include "game/foundation/logging/LoggerFile.h"

#include "engine/core/Enum.h"
#include "engine/platform/Files.h"
#include "game/foundation/logging/LogInfo.h"

namespace Corvex {

LoggerFile::LoggerFile(const std::string& filename, bool includeCallStacks) : includeCallStacks(includeCallStacks) {
    const auto path = Engine::Files::GetDataFolder() / filename;
    Engine::Log::Info("Initialising file logging to {}", path.string());
    file.open(path);
}

// Writes an entry of the log to a file, for example "Error: [:True] - text".
void LoggerFile::Log(const LogInfo& logInfo) {
    const LogStackFrame* frame = logInfo.GetFirstRelevantStackFrame();
    const char* originMark = "";
    if (frame) originMark = frame->isFromGame ? ":True" : ":False";   // whether the game's own code has logged this, or a library
    std::string text = fmt::format("{}: [{}] - {}", Engine::ToName(logInfo.type), originMark, logInfo.plainMessage);
    if (includeCallStacks) text += '\n' + logInfo.GetFormattedCallstack();
    Log(text);
}

void LoggerFile::Log(const std::string& text) {
    std::scoped_lock lock(mutex);
    file << text << std::endl;
}

}  // namespace Corvex
