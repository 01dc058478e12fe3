#include "game/foundation/logging/TimeLogger.h"

#include <utility>

#include <fmt/format.h>

#include "engine/core/Clock.h"

namespace Corvex {

std::function<void(const std::string& marks)> TimeLogger::write;
std::string TimeLogger::logBuilder;

void TimeLogger::Log(const std::string& stackPosition) {
    logBuilder += fmt::format("TimeLogger: {} : {}\n", Engine::Clock::GetRealtime(), stackPosition);
}

void TimeLogger::LogStart(const std::string& stackPosition) {
    FireLog();
    Log(stackPosition);
}

void TimeLogger::LogEnd(const std::string& stackPosition) {
    Log(stackPosition);
    FireLog();
}

void TimeLogger::FireLog() {
    const std::string marks = std::exchange(logBuilder, {});
    if (!marks.empty() && write) write(marks);
}

}  // namespace Corvex
