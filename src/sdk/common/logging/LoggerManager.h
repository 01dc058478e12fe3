#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "sdk/common/logging/LogInfo.h"

namespace Vantor::CommonSdk {

class Logger;

// Writes log records to a certain destination. Several threads can call it at the same time.
class ILogWriter {
public:
    virtual ~ILogWriter() = default;

    virtual std::string GetId() const = 0;   // identifies the writer in LoggerManager
    virtual void Write(const LogInfo& info) = 0;
};

// Passes the log records of the SDKs to the filter, and then to all writers that accept their level. Thread-safe.
//
// Levels are set for categories. A category is the beginning of a class's dotted name, or a class name followed by a
// dot and the name of a method. If several categories match, the longest one counts.
//
// Levels can be set for all writers or for a single writer. A writer accepts a record if one of these settings allows
// it.
class LoggerManager {
public:
    static constexpr std::string_view allWriters = "";

    // Always returns the same object for the same category. It is never destroyed.
    static const Logger& GetLogger(std::string_view category);

    static void AddWriter(std::shared_ptr<ILogWriter> writer);   // replaces a writer with the same id
    static void RemoveWriter(const std::string& id);             // keeps the writer's levels, in case it is added again
    static std::shared_ptr<ILogWriter> GetWriter(const std::string& id);

    // SetDefaultLogLevel() and AddCategory() log an error if there was never a writer with the id `writerId`.
    static void SetDefaultLogLevel(LogLevel level, std::string_view writerId = allWriters);
    static LogLevel GetDefaultLogLevel();

    using Categories = std::map<std::string, LogLevel, std::less<>>;
    static void AddCategory(std::string_view prefix, LogLevel level, std::string_view writerId = allWriters);
    static void RemoveCategory(std::string_view prefix, std::string_view writerId = allWriters);
    static void ClearCategories();   // removes the categories of all writers
    static Categories GetCategories();

    // Called for every record, even if no writer accepts the record. A filter can change the record, or return false to drop it.
    using LogFilter = std::function<bool(LogInfo& info)>;
    static void SetLogFilter(LogFilter filter);
    static bool Filter(LogInfo& info);

    using Writers = std::vector<std::shared_ptr<ILogWriter>>;
    static Writers GetWriters(const Logger& logger, LogLevel level, std::string_view method);

    // While a Busy object exists, log records of the common SDK are dropped on all threads. ServiceLoggerWriter needs
    // this, because sending log records would otherwise cause new ones.
    class Busy {
    public:
        Busy();
        ~Busy();
        Busy(const Busy&) = delete;
        Busy& operator=(const Busy&) = delete;
    };
    static bool IsSuppressed(const LogInfo& info);

private:
    friend class Logger;
    static bool MayTake(const Logger& logger, LogLevel level);
};

}  // namespace Vantor::CommonSdk
