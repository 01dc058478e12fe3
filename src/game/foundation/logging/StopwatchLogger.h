#pragma once

#include <string>
#include <string_view>

namespace Corvex {

// Measures how long the steps of a task take. Only works in development builds. Entries between a tag that starts with
// "Start" and a tag that starts with "End" are indented.
class StopwatchLogger {
public:
    static bool IsLoggingAllowed();
    static bool IsLogging() { return isLogging && IsLoggingAllowed(); }

    static void StartLogging();
    static void AddEntry(std::string_view tag);
    static void PrintLog(bool separated);   // separated: one log entry for each line
    static void StopLogging();

private:
    static bool isLogging;
    static std::string text;
    static double start;
    static long timeOfLastEntry;   // in milliseconds after `start`
    static int indentLevel;
};

// Logs the time that has passed since the previous call.
class StopwatchSlimLogger {
public:
    StopwatchSlimLogger();

    void Log(const std::string& log, bool last = false);
    void LogLast(const std::string& log) { Log(log, true); }

private:
    double start;
    long elapsed = 0;   // in milliseconds; constant after LogLast()
    bool isRunning = true;
};

}  // namespace Corvex
