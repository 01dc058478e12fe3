#include "sdk/common/logging/Logger.h"

#include <gmock/gmock.h>

#include <thread>

#include "engine/core/Log.h"
#include "sdk/common/logging/LogWriters.h"
#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Writer : public ILogWriter {
public:
    explicit Writer(std::string id) : id(std::move(id)) {}

    std::string GetId() const override { return id; }
    void Write(const LogInfo& info) override {
        std::scoped_lock lock(mutex);
        texts.push_back(info.message.Get());
        last = {info.id, info.logContext.Get(), std::string(info.category), std::string(info.place.method)};
        error = info.exception;
    }
    std::vector<std::string> Take() { return std::exchange(texts, {}); }

    struct Last {
        std::string id, context, category, method;
    };

    std::mutex mutex;
    std::vector<std::string> texts;
    Last last;
    std::exception_ptr error;

private:
    const std::string id;
};

const Logger& http = LoggerManager::GetLogger("Vantor.CommonSdk.Http.CachedHttpService");

class LoggerTests : public testing::Test {
protected:
    LoggerTests() {
        LoggerManager::RemoveWriter("Engine");
        LoggerManager::AddWriter(first);
        LoggerManager::AddWriter(second);
    }

    const std::shared_ptr<Writer> first = std::make_shared<Writer>("First"), second = std::make_shared<Writer>("Second");
};

// Returns the initials of the log levels that a writer accepts from the method `Request`, for example "WE" for Warn and
// Error.
std::string GetTaken(const std::string& writerId) {
    std::string taken;
    for (int level = 0; level < 5; ++level) {
        for (auto& writer : LoggerManager::GetWriters(http, LogLevel(level), "Request")) {
            if (writer->GetId() == writerId) taken += "TDIWE"[level];
        }
    }
    return taken;
}

TEST_F(LoggerTests, LongestMatchingCategoryDecidesAndWritersCanLowerTheirLevel) {
    struct Setting {
        const char* prefix;   // null sets the default level
        LogLevel level;
        const char* writer;
        const char *first, *second;   // levels that the two writers accept after this setting
    };
    const Setting settings[] = {
        {nullptr, LogLevel::None, "", "", ""},
        {nullptr, LogLevel::Error, "First", "E", ""},
        {"Vantor.CommonSdk", LogLevel::Warn, "", "WE", "WE"},
        {"Vantor.CommonSdk.Ht", LogLevel::Trace, "", "WE", "WE"},
        {"Vantor.CommonSdk.Http", LogLevel::Error, "", "E", "E"},
        {"Vantor.CommonSdk.Http.CachedHttpService", LogLevel::Debug, "Second", "E", "DIWE"},
        {"Vantor.CommonSdk.Http.CachedHttpService.Get", LogLevel::Trace, "", "E", "DIWE"},
        {"Vantor.CommonSdk.Http.CachedHttpService.Request", LogLevel::Trace, "", "TDIWE", "TDIWE"},
    };
    EXPECT_EQ(GetTaken("First"), "IWE");
    for (auto& [prefix, level, writer, taken, takenBySecond] : settings) {
        if (prefix) {
            LoggerManager::AddCategory(prefix, level, writer);
        } else {
            LoggerManager::SetDefaultLogLevel(level, writer);
        }
        EXPECT_EQ(GetTaken("First"), taken) << (prefix ? prefix : "default");
        EXPECT_EQ(GetTaken("Second"), takenBySecond) << (prefix ? prefix : "default");
    }
    EXPECT_TRUE(http.IsEnabled(LogLevel::Trace, "Request"));
    EXPECT_FALSE(http.IsEnabled(LogLevel::Trace, "Invalidate"));
    LoggerManager::ClearCategories();
    EXPECT_EQ(GetTaken("First"), "E");
}

TEST_F(LoggerTests, LevelsAreRefusedForUnknownWritersAndKeptForRemovedOnes) {
    LoggerManager::SetDefaultLogLevel(LogLevel::Trace, "Service");
    EXPECT_THAT(first->Take(), ElementsAre("No ILogWriter with id 'Service' exists!"));
    EXPECT_STREQ(GetMessage(first->error).c_str(), "stack trace");
    LoggerManager::RemoveWriter("Second");
    LoggerManager::SetDefaultLogLevel(LogLevel::Trace, "Second");
    LoggerManager::AddWriter(second);
    EXPECT_EQ(GetTaken("Second"), "TDIWE");
}

TEST_F(LoggerTests, TextIsOnlyFormattedIfAWriterAcceptsIt) {
    int made = 0;
    const auto make = [&] { return fmt::format("made {}", ++made); };
    http.Debug(make);
    EXPECT_EQ(made, 0);
    http.Info(make);
    EXPECT_THAT(first->Take(), ElementsAre("made 1"));
    EXPECT_EQ(first->last.method, "TestBody");
    EXPECT_EQ(first->last.id.size(), 36);
    EXPECT_EQ(first->last.id, second->last.id);
}

TEST_F(LoggerTests, FilterCanChangeAndDropRecords) {
    LoggerManager::SetLogFilter([](LogInfo& info) {
        static const auto getContext = [] { return "level 7"; };
        if (!info.logContext) info.logContext = getContext;
        if (info.level == LogLevel::Debug) info.level = LogLevel::Error;
        if (info.level == LogLevel::Warn) throw std::runtime_error("no warnings");
        return info.message.Get() != "drop";
    });
    http.Error("drop");
    http.Debug("raised");
    EXPECT_EQ(first->last.context, "level 7");
    http.Log(LogLevel::Info, {}, "own", {.context = "mine"});
    EXPECT_EQ(first->last.context, "mine");
    const LogLines lines;
    http.Warn("unchanged");
    EXPECT_EQ(first->last.context, "");
    EXPECT_THAT(first->Take(), ElementsAre("raised", "own", "unchanged"));
    EXPECT_THAT(lines, ElementsAre(HasSubstr("no warnings")));
}

class Talkative : public Writer {
public:
    using Writer::Writer;
    void Write(const LogInfo& info) override {
        Writer::Write(info);
        http.Error("about logging");
        if (info.category != "Game") LoggerManager::GetLogger("Game").Error("about the game");
        throw std::runtime_error("a full disk");
    }
};

TEST_F(LoggerTests, SdkLogsInsideAWriterAreDroppedAndFailuresStayIsolated) {
    LoggerManager::AddWriter(std::make_shared<Talkative>("First"));
    const LogLines lines;
    http.Error("once");
    EXPECT_THAT(second->Take(), ElementsAre("about the game", "once"));
    EXPECT_THAT(lines, ElementsAre("a full disk", "a full disk"));
}

TEST_F(LoggerTests, LogLinesContainTimePlaceAndError) {
    setenv("TZ", "Asia/Kathmandu", 1);   // log times are in UTC in every time zone
    const LogInfo info{LogLevel::Warn, "Vantor.X", "text", {}, MakeError("too late"), {"Request", 42, ""}, 1000, {}};
    EXPECT_EQ(FormatLogLine(info), "1970-01-01T00:00:01Z   WARN Vantor.X.Request:42 text\nstd::runtime_error: too late\n");
    const LogLines lines;
    EngineLoggerWriter().Write(info);
    EXPECT_THAT(lines, ElementsAre("ServiceLoggerWriter: " + FormatLogLine(info)));
}

TEST_F(LoggerTests, LoggingIsThreadSafeWhileSettingsChange) {
    std::vector<std::jthread> threads;
    for (int i = 0; i < 8; ++i) {
        threads.emplace_back([i] {
            const Logger& own = LoggerManager::GetLogger(fmt::format("Game.{}", i % 4));
            for (int n = 0; n < 500; ++n) own.Error([&] { return std::to_string(n); });
        });
    }
    for (int n = 0; n < 200; ++n) {
        LoggerManager::AddCategory("Game.1", n % 2 ? LogLevel::Error : LogLevel::Trace);
        LoggerManager::SetDefaultLogLevel(n % 2 ? LogLevel::Info : LogLevel::Debug, "Second");
        LoggerManager::SetLogFilter([](LogInfo&) { return true; });
        LoggerManager::AddWriter(std::make_shared<Writer>("Third"));
        LoggerManager::RemoveWriter("Third");
    }
    threads.clear();
    EXPECT_EQ(first->texts.size(), 8 * 500);
}

}  // namespace
}  // namespace Vantor::CommonSdk
