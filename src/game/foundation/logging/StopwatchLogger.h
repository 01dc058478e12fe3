#pragma once

#include <string>
#include <string_view>

namespace Corvex {

// Measures the steps of something while it is being developed; elsewhere it does nothing. Tags that begin with "Start"
// and "End" enclose what is written further in.
class StopwatchLogger {
public:
    static bool IsLoggingAllowed();
    static bool IsLogging() { return isLogging && IsLoggingAllowed(); }

    static void StartLogging();
    static void AddEntry(std::string_view tag);
    static void PrintLog(bool separated);   // each line by itself
    static void StopLogging();

private:
    static bool isLogging;
    static std::string text;
    static double start;
    static long lastSpot;   // milliseconds
    static int intendLevel;
};

// Writes how long it took since the last time.
class StopwatchSlimLogger {
public:
    StopwatchSlimLogger();

    void Log(const std::string& log, bool last = false);
    void LogLast(const std::string& log) { Log(log, true); }

private:
    double start;
    long elapsed = 0;   // milliseconds, once it has stopped
    bool isRunning = true;
};

}  // namespace Corvex
