#include "game/foundation/logging/StopwatchLogger.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Platform.h"

namespace Corvex {

using Engine::Clock;

namespace {

long GetMillisecondsSince(double start) { return std::lround((Clock::GetRealtime() - start) * 1000); }

}  // namespace

bool StopwatchLogger::isLogging = false;
std::string StopwatchLogger::text;
double StopwatchLogger::start = 0;
long StopwatchLogger::timeOfLastEntry = 0;
int StopwatchLogger::indentLevel = 0;

bool StopwatchLogger::IsLoggingAllowed() {
    return Engine::Platform::IsEditor() || Engine::Platform::IsDevelopmentBuild();
}

// Starts to measure how long the steps of a task take. Only works in development builds.
void StopwatchLogger::StartLogging() {
    if (!IsLoggingAllowed()) return;
    text.clear();
    start = Clock::GetRealtime();
    timeOfLastEntry = 0;
    indentLevel = 0;
    isLogging = true;
}

// Notes that a step has been reached, and the time since the previous one. Steps between "Start…" and "End…" are indented.
void StopwatchLogger::AddEntry(std::string_view tag) {
    if (!IsLogging()) return;
    if (tag.starts_with("End")) --indentLevel;
    const long elapsed = GetMillisecondsSince(start);
    text.append(std::max(0, indentLevel), '\t');
    text += fmt::format("SW: Reached '{}' after {} MS (Total: {})\n", tag, elapsed - timeOfLastEntry, elapsed);
    timeOfLastEntry = elapsed;
    if (tag.starts_with("Start")) ++indentLevel;
}

// Logs all measured times together, or one by one if `separated` is true.
void StopwatchLogger::PrintLog(bool separated) {
    if (!IsLogging()) return;
    if (!separated) return Engine::Log::Info("{}", text);
    for (const auto line : std::views::split(text, '\n'))
        Engine::Log::Info("{}", std::string_view(line.begin(), line.end()));
}

void StopwatchLogger::StopLogging() {
    isLogging = false;
    text.clear();
}

StopwatchSlimLogger::StopwatchSlimLogger() : start(Clock::GetRealtime()) {}

// Lets developers measure how long something takes. Logs the time since the previous call, in milliseconds. `last` stops the
// stopwatch, so the next call logs the same time again. That call also restarts the stopwatch.
void StopwatchSlimLogger::Log(const std::string& log, bool last) {
    if (isRunning) elapsed = GetMillisecondsSince(start);
    isRunning = !last;
    start = Clock::GetRealtime();
    Engine::Log::Info("!!!SW_Log: {} {}", log, elapsed);
}

}  // namespace Corvex
