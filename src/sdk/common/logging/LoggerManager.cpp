#include "sdk/common/logging/LoggerManager.h"

#include <atomic>
#include <list>
#include <mutex>

#include "engine/core/Log.h"
#include "sdk/common/logging/LogWriters.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::CommonSdk {
namespace {

struct Settings {
    std::optional<LogLevel> defaultLevel;   // if empty, the level for all writers applies
    LoggerManager::Categories categories;
};

struct State {
    // At first, there is one writer, which writes to the log of the engine.
    State() {
        settings[std::string(LoggerManager::allWriters)].defaultLevel = LogLevel::Info;
        const auto writer = std::make_shared<EngineLoggerWriter>();
        settings.try_emplace(writer->GetId());   // each writer needs an entry
        writers.push_back(writer);
    }

    const Settings& ForAll() const { return settings.find(LoggerManager::allWriters)->second; }

    std::mutex mutex;   // guards all members that aren't atomic; never held while a writer or a filter runs
    std::map<std::string, std::unique_ptr<Logger>, std::less<>> loggers;
    LoggerManager::Writers writers;   // in the order in which they were added
    std::map<std::string, Settings, std::less<>> settings;
    std::list<LoggerManager::LogFilter> filters;   // includes old filters, because other threads may still be running them

    std::atomic<const LoggerManager::LogFilter*> filter = nullptr;
    std::atomic<std::uint64_t> version = 1;   // increased whenever writers or their settings change
    std::atomic<int> busy = 0;
};

State& GetState() {
    static auto& state = *new State;   // never destroyed, because the program may still log while it ends
    return state;
}

// Returns the level of the longest category that is a prefix of `name`. For "Sdk.Login.Start", it looks for this name first, then
// for "Sdk.Login", and then for "Sdk".
LogLevel FindLevel(const Settings& settings, std::string_view name, LogLevel otherwise) {
    while (true) {
        const auto found = settings.categories.find(name);
        if (found != settings.categories.end()) return found->second;
        const auto dot = name.rfind('.');
        if (dot == name.npos) return settings.defaultLevel.value_or(otherwise);
        name = name.substr(0, dot);
    }
}

// Returns the lowest level that `writer` accepts for a class or method. It accepts a record if either the settings for all writers
// or its own settings allow it.
LogLevel GetThreshold(const State& state, const ILogWriter& writer, std::string_view name) {
    const Settings& all = state.ForAll();
    const Settings& own = state.settings.find(writer.GetId())->second;
    return std::min(FindLevel(all, name, *all.defaultLevel), FindLevel(own, name, *all.defaultLevel));
}

// Log records have a level, such as Info or Error. This returns a level for a class of the SDKs (`category`): no writer accepts the
// records of this class that are below it. MayTake() uses it to sort out most unwanted records quickly.
LogLevel GetLowestLevel(const State& state, const std::string& category) {
    LogLevel lowest = LogLevel::None;   // higher than all other levels
    for (auto& writer : state.writers) lowest = std::min(lowest, GetThreshold(state, *writer, category));
    // A method can have a lower level than its class. Its name in the settings is that of the class, a dot, and its own.
    const std::string prefix = category + '.';
    for (auto& [id, settings] : state.settings) {
        for (auto method = settings.categories.lower_bound(prefix); method != settings.categories.end(); ++method) {
            const auto& [name, level] = *method;
            if (!name.starts_with(prefix)) break;   // the names are sorted
            lowest = std::min(lowest, level);
        }
    }
    return lowest;
}

LoggerManager::Writers::iterator FindWriter(LoggerManager::Writers& writers, const std::string& id) {
    return std::ranges::find_if(writers, [&](auto& writer) { return writer->GetId() == id; });
}

// Changes the writers or their settings, and increases `version`, so that loggers notice that their cached levels are out of date.
template <class F>
void Change(F change) {
    State& state = GetState();
    std::scoped_lock lock(state.mutex);
    change(state);
    ++state.version;
}

// Changes the log levels of a writer. If it doesn't exist, logs an error with a stack trace.
template <class F>
void ChangeSettings(std::string_view writerId, F change) {
    bool isKnown = false;
    Change([&](State& state) {
        const auto found = state.settings.find(writerId);
        isKnown = found != state.settings.end();
        if (isKnown) change(found->second);
    });
    if (isKnown) return;
    LoggerManager::GetLogger("LoggerManager")
        .Log(LogLevel::Error, {}, fmt::format("No ILogWriter with id '{}' exists!", writerId), {.hasStack = true});
}

}  // namespace

// Returns the log of a class, and creates it on first use. It is never destroyed, so that callers can keep the reference.
const Logger& LoggerManager::GetLogger(std::string_view category) {
    State& state = GetState();
    std::scoped_lock lock(state.mutex);
    const auto found = state.loggers.find(category);
    if (found != state.loggers.end()) return *found->second;
    const std::string name(category);
    return *state.loggers.emplace(name, std::make_unique<Logger>(name)).first->second;
}

// Adds a writer, which gets the log records of the SDKs. Replaces the writer with the same id if there is one.
void LoggerManager::AddWriter(std::shared_ptr<ILogWriter> writer) {
    // Change() locks the log. The old writer is destroyed after that, because its destructor may log something.
    std::shared_ptr<ILogWriter> oldWriter;
    Change([&](State& state) {
        const std::string id = writer->GetId();
        state.settings.try_emplace(id);   // for its log levels; if there was a writer with this id before, keeps the old levels
        const auto found = FindWriter(state.writers, id);
        if (found == state.writers.end()) {
            state.writers.push_back(writer);
        } else {
            oldWriter = std::exchange(*found, writer);
        }
    });
}

// Removes a writer, which then gets no more log records.
void LoggerManager::RemoveWriter(const std::string& id) {
    // Change() locks the log. The old writer is destroyed after that, because its destructor may log something.
    std::shared_ptr<ILogWriter> oldWriter;
    Change([&](State& state) {
        const auto found = FindWriter(state.writers, id);
        if (found == state.writers.end()) return;
        oldWriter = std::move(*found);
        state.writers.erase(found);
    });
}

// Returns the writer with this id, or null if there is none.
std::shared_ptr<ILogWriter> LoggerManager::GetWriter(const std::string& id) {
    State& state = GetState();
    std::scoped_lock lock(state.mutex);
    const auto found = FindWriter(state.writers, id);
    return found == state.writers.end() ? nullptr : *found;
}

void LoggerManager::SetDefaultLogLevel(LogLevel level, std::string_view writerId) {
    ChangeSettings(writerId, [&](Settings& settings) { settings.defaultLevel = level; });
}

LogLevel LoggerManager::GetDefaultLogLevel() {
    State& state = GetState();
    std::scoped_lock lock(state.mutex);
    return *state.ForAll().defaultLevel;
}

void LoggerManager::AddCategory(std::string_view prefix, LogLevel level, std::string_view writerId) {
    ChangeSettings(writerId, [&](Settings& settings) { settings.categories[std::string(prefix)] = level; });
}

// Removes the log level of a category, so that the level of a shorter category or the default level applies again.
void LoggerManager::RemoveCategory(std::string_view prefix, std::string_view writerId) {
    Change([&](State& state) {
        const auto found = state.settings.find(writerId);
        if (found != state.settings.end()) found->second.categories.erase(std::string(prefix));
    });
}

void LoggerManager::ClearCategories() {
    Change([](State& state) {
        for (auto& [id, settings] : state.settings) settings.categories.clear();
    });
}

LoggerManager::Categories LoggerManager::GetCategories() {
    State& state = GetState();
    std::scoped_lock lock(state.mutex);
    return state.ForAll().categories;
}

void LoggerManager::SetLogFilter(LogFilter filter) {
    State& state = GetState();
    std::scoped_lock lock(state.mutex);
    state.filter = filter ? &state.filters.emplace_back(std::move(filter)) : nullptr;
}

// Lets the game's filter change or drop a log record. Returns false if the record must be dropped. If the filter throws, the record
// stays as it was.
bool LoggerManager::Filter(LogInfo& info) {
    const LogFilter* filter = GetState().filter;
    if (!filter) return true;
    const LogInfo unchanged = info;
    try {
        return (*filter)(info);
    } catch (...) {
        Engine::Log::WriteException(std::current_exception(), "in the log filter");
        info = unchanged;
        return true;
    }
}

// Returns the writers that accept a log record of this level. Levels can be set for a class, or for one of its methods.
LoggerManager::Writers LoggerManager::GetWriters(const Logger& logger, LogLevel level, std::string_view method) {
    State& state = GetState();
    std::scoped_lock lock(state.mutex);
    std::string name = logger.category;
    if (!method.empty()) name.append(1, '.').append(method);
    Writers acceptingWriters;
    for (auto& writer : state.writers) {
        if (level >= GetThreshold(state, *writer, name)) acceptingWriters.push_back(writer);
    }
    return acceptingWriters;
}

// Returns false if no writer accepts log records of this level. This must be quick, because it runs for every record. So the logger
// remembers the lowest level that any writer accepts, until the settings change.
bool LoggerManager::MayTake(const Logger& logger, LogLevel level) {
    State& state = GetState();
    // `takenLevels` contains two values: the lowest level in its last 3 bits, and the version of the settings before them. As this
    // is a single number, other threads can't see a new level with an old version.
    constexpr int levelBits = 3;
    std::uint64_t cached = logger.takenLevels;
    const bool isOutdated = cached >> levelBits != state.version;   // the settings have changed since then
    if (isOutdated) {
        std::scoped_lock lock(state.mutex);
        cached = state.version << levelBits | static_cast<std::uint64_t>(GetLowestLevel(state, logger.category));
        logger.takenLevels = cached;
    }
    const auto lowestLevel = static_cast<LogLevel>(cached & ((1 << levelBits) - 1));
    return level >= lowestLevel;
}

LoggerManager::Busy::Busy() { ++GetState().busy; }
LoggerManager::Busy::~Busy() { --GetState().busy; }

bool LoggerManager::IsSuppressed(const LogInfo& info) {
    return GetState().busy > 0 && info.category.starts_with("Vantor.CommonSdk.");
}

}  // namespace Vantor::CommonSdk
