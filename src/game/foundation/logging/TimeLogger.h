#pragma once

#include <functional>
#include <string>
#include <utility>

namespace Corvex {

// Marks of when the start-up and each way between screens got where: "DataFramework.Awake Start". They are collected,
// and handed on together once a stretch ends.
class TimeLogger {
public:
    static void Log(const std::string& stackPosition);
    static void LogStart(const std::string& stackPosition);   // begins a stretch
    static void LogEnd(const std::string& stackPosition);     // ends one
    static void FireLog();

    static std::function<void(const std::string& marks)> write;   // none: nobody reads them

private:
    static std::string logBuilder;
};

// Marks the start of a way and its end, wherever it is left.
class TimedWay {
public:
    explicit TimedWay(std::string name) : name(std::move(name)) { TimeLogger::Log(this->name + " Start"); }
    ~TimedWay() { TimeLogger::Log(name + " End" + outcome); }
    TimedWay(const TimedWay&) = delete;

    std::string outcome;   // " With Fail"

private:
    const std::string name;
};

}  // namespace Corvex
