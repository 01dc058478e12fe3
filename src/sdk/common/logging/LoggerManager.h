#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "sdk/common/logging/LogInfo.h"

namespace Vantor::CommonSdk {

class Logger;

// Puts records somewhere. It is called on whichever thread logs, by several at once.
class ILogWriter {
public:
    virtual ~ILogWriter() = default;

    virtual std::string GetId() const = 0;   // under which it is registered, and its own levels are set
    virtual void Write(const LogInfo& info) = 0;
};

// All that the SDKs log passes here: the filter, then the levels, then the writers. Any thread may log and change settings.
//
// Levels are set by category, and the longest beginning of a class's dotted name decides; behind the whole name even one of
// its methods may stand. A writer takes what the settings of all writers let through, and besides what its own do.
class LoggerManager {
public:
    static constexpr std::string_view allWriters = "";

    // The same one for the same name, for ever.
    static const Logger& GetLogger(std::string_view category);

    static void AddWriter(std::shared_ptr<ILogWriter> writer);   // in place of one with its id
    static void RemoveWriter(const std::string& id);             // its levels stay
    static std::shared_ptr<ILogWriter> GetWriter(const std::string& id);

    // Only for writers that there are or were.
    static void SetDefaultLogLevel(LogLevel level, std::string_view writerId = allWriters);
    static LogLevel GetDefaultLogLevel();

    using Categories = std::map<std::string, LogLevel, std::less<>>;
    static void AddCategory(std::string_view prefix, LogLevel level, std::string_view writerId = allWriters);
    static void RemoveCategory(std::string_view prefix, std::string_view writerId = allWriters);
    static void ClearCategories();   // of all writers
    static Categories GetCategories();

    // May change a record, and drops it by returning false. It sees every record, also those that no writer takes.
    using LogFilter = std::function<bool(LogInfo& info)>;
    static void SetLogFilter(LogFilter filter);
    static bool Filter(LogInfo& info);

    using Writers = std::vector<std::shared_ptr<ILogWriter>>;
    static Writers GetWriters(const Logger& logger, LogLevel level, std::string_view method);

    // While one of these lives, what the common SDK logs is dropped, on all threads: it would speak of its own logging.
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
