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

// Returns the lowest level that any writer accepts for a class or one of its methods.
LogLevel GetLowestLevel(const State& state, const std::string& category) {
    LogLevel lowest = LogLevel::None;   // the highest value; it means that no writer accepts any record
    for (auto& writer : state.writers) lowest = std::min(lowest, GetThreshold(state, *writer, category));
    for (auto& [id, settings] : state.settings) {
        const std::string prefix = category + '.';   // the names of the class's methods begin with this
        for (auto method = settings.categories.lower_bound(prefix); method != settings.categories.end(); ++method) {
            const auto& [name, level] = *method;
            if (!name.starts_with(prefix)) break;
            lowest = std::min(lowest, level);
        }
    }
    return lowest;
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

// Adds a destination for log records, or replaces the one with the same id.
void LoggerManager::AddWriter(std::shared_ptr<ILogWriter> writer) {
    Change([&](State& state) {
        const std::string id = writer->GetId();
        state.settings.try_emplace(id);   // each writer needs an entry; if it was added before, keeps its old levels
        for (auto& existingWriter : state.writers) {
            // swap() keeps the old writer until the lock is released: its destructor may log something, which needs the lock.
            if (existingWriter->GetId() == id) return existingWriter.swap(writer);
        }
        state.writers.push_back(std::move(writer));
    });
}

// Removes a destination for log records.
void LoggerManager::RemoveWriter(const std::string& id) {
    std::shared_ptr<ILogWriter> removed;   // destroyed after the lock is released, because its destructor may log
    Change([&](State& state) {
        const auto found =
            std::find_if(state.writers.begin(), state.writers.end(), [&](auto& writer) { return writer->GetId() == id; });
        if (found == state.writers.end()) return;
        removed = std::move(*found);
        state.writers.erase(found);
    });
}

// Returns the writer with this id, or null if there is none.
std::shared_ptr<ILogWriter> LoggerManager::GetWriter(const std::string& id) {
    State& state = GetState();
    std::scoped_lock lock(state.mutex);
    for (auto& writer : state.writers) {
        if (writer->GetId() == id) return writer;
    }
    return nullptr;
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

// Returns false if no writer accepts records of this level. Called for every record, so it only locks after the
// settings have changed.
bool LoggerManager::MayTake(const Logger& logger, LogLevel level) {
    State& state = GetState();
    // The lowest level that any writer accepts is cached in the logger, in the lowest bits of a number. The other bits contain the
    // version of the settings. In a single number, other threads can't see one of them without the other.
    constexpr int levelBits = 3;
    std::uint64_t cached = logger.takenLevels;
    const bool isOutdated = cached >> levelBits != state.version;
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
