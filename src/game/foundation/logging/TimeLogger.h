#pragma once

#include <functional>
#include <string>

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

}  // namespace Corvex
