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
    std::optional<LogLevel> defaultLevel;   // that of all writers if none
    LoggerManager::Categories categories;
};

struct State {
    State() {
        settings[std::string(LoggerManager::allWriters)].defaultLevel = LogLevel::Info;
        const auto writer = std::make_shared<EngineLoggerWriter>();
        settings[writer->GetId()];
        writers.push_back(writer);
    }

    const Settings& ForAll() const { return settings.find(LoggerManager::allWriters)->second; }

    std::mutex mutex;   // for all of these; never held while a writer or a filter runs
    std::map<std::string, std::unique_ptr<Logger>, std::less<>> loggers;
    LoggerManager::Writers writers;   // in the order in which they came
    std::map<std::string, Settings, std::less<>> settings;
    std::list<LoggerManager::LogFilter> filters;   // a record may still be in an old one

    std::atomic<const LoggerManager::LogFilter*> filter = nullptr;
    std::atomic<std::uint64_t> version = 1;   // of writers and settings
    std::atomic<int> busy = 0;
};

State& GetState() {
    static auto& state = *new State;   // records may still be logged while the program ends
    return state;
}

// The level of the longest beginning of the dotted name that has one.
LogLevel FindLevel(const Settings& settings, std::string_view name, LogLevel otherwise) {
    while (!settings.categories.empty()) {
        const auto found = settings.categories.find(name);
        if (found != settings.categories.end()) return found->second;
        const auto dot = name.rfind('.');
        if (dot == name.npos) break;
        name = name.substr(0, dot);
    }
    return settings.defaultLevel.value_or(otherwise);
}

// The lowest level that the writer takes of a class, or of one of its methods.
LogLevel GetThreshold(const State& state, const ILogWriter& writer, std::string_view name) {
    const Settings& all = state.ForAll();
    const Settings& own = state.settings.find(writer.GetId())->second;
    return std::min(FindLevel(all, name, LogLevel::None), FindLevel(own, name, *all.defaultLevel));
}

// The lowest level that any writer takes of any method.
LogLevel GetLowestLevel(const State& state, const std::string& category) {
    LogLevel lowest = LogLevel::None;
    for (auto& writer : state.writers) lowest = std::min(lowest, GetThreshold(state, *writer, category));
    for (auto& [id, settings] : state.settings) {
        const std::string below = category + '.';
        for (auto at = settings.categories.lower_bound(below); at != settings.categories.end(); ++at) {
            if (!at->first.starts_with(below)) break;
            lowest = std::min(lowest, at->second);
        }
    }
    return lowest;
}

// Changes what decides which writers take a record.
template <class F>
void Change(F change) {
    State& state = GetState();
    std::scoped_lock lock(state.mutex);
    change(state);
    ++state.version;
}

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

const Logger& LoggerManager::GetLogger(std::string_view category) {
    State& state = GetState();
    std::scoped_lock lock(state.mutex);
    const auto found = state.loggers.find(category);
    if (found != state.loggers.end()) return *found->second;
    const std::string name(category);
    return *state.loggers.emplace(name, std::make_unique<Logger>(name)).first->second;
}

void LoggerManager::AddWriter(std::shared_ptr<ILogWriter> writer) {
    Change([&](State& state) {
        const std::string id = writer->GetId();
        state.settings[id];
        for (auto& present : state.writers) {
            if (present->GetId() == id) return present.swap(writer);
        }
        state.writers.push_back(std::move(writer));
    });
}

void LoggerManager::RemoveWriter(const std::string& id) {
    std::shared_ptr<ILogWriter> removed;   // may log while it ends
    Change([&](State& state) {
        const auto found =
            std::find_if(state.writers.begin(), state.writers.end(), [&](auto& writer) { return writer->GetId() == id; });
        if (found == state.writers.end()) return;
        removed = std::move(*found);
        state.writers.erase(found);
    });
}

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

LoggerManager::Writers LoggerManager::GetWriters(const Logger& logger, LogLevel level, std::string_view method) {
    State& state = GetState();
    std::scoped_lock lock(state.mutex);
    std::string name = logger.category;
    if (!method.empty()) name.append(1, '.').append(method);
    Writers taking;
    for (auto& writer : state.writers) {
        if (level >= GetThreshold(state, *writer, name)) taking.push_back(writer);
    }
    return taking;
}

// Nearly all records end here, without a lock.
bool LoggerManager::MayTake(const Logger& logger, LogLevel level) {
    constexpr int levelBits = 3;
    State& state = GetState();
    std::uint64_t taken = logger.takenLevels;
    if (taken >> levelBits != state.version) {
        std::scoped_lock lock(state.mutex);
        taken = state.version << levelBits | static_cast<std::uint64_t>(GetLowestLevel(state, logger.category));
        logger.takenLevels = taken;
    }
    return level >= static_cast<LogLevel>(taken & ((1 << levelBits) - 1));
}

LoggerManager::Busy::Busy() { ++GetState().busy; }
LoggerManager::Busy::~Busy() { --GetState().busy; }

bool LoggerManager::IsSuppressed(const LogInfo& info) {
    return GetState().busy > 0 && info.category.starts_with("Vantor.CommonSdk.");
}

}  // namespace Vantor::CommonSdk
