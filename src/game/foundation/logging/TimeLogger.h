#pragma once

#include <functional>
#include <string>
#include <utility>

namespace Corvex {

// Collects timestamps of the start-up and of scene changes, such as "DataFramework.Awake Start". FireLog() passes all
// collected timestamps to `write` at once.
class TimeLogger {
public:
    static void Log(const std::string& stackPosition);
    static void LogStart(const std::string& stackPosition);   // calls FireLog() first
    static void LogEnd(const std::string& stackPosition);     // calls FireLog() afterwards
    static void FireLog();

    static std::function<void(const std::string& marks)> write;   // if empty, the timestamps are dropped

private:
    static std::string logBuilder;
};

// Logs a timestamp when it is created, and another one when it is destroyed.
class TimedSection {
public:
    explicit TimedSection(std::string name) : name(std::move(name)) { TimeLogger::Log(this->name + " Start"); }
    ~TimedSection() { TimeLogger::Log(name + " End" + outcome); }
    TimedSection(const TimedSection&) = delete;

    std::string outcome;   // appended to the second timestamp, for example " With Fail"

private:
    const std::string name;
};

}  // namespace Corvex
