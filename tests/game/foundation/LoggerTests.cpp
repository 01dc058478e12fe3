#include "game/foundation/logging/Logger.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <thread>
#include <vector>

#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/logging/LogInfo.h"
#include "game/foundation/logging/LoggerCrashlytics.h"
#include "game/foundation/logging/LoggerFile.h"
#include "services/Services.h"

namespace Corvex {
namespace {

using Engine::Log;
using Engine::LogType;
using LogCode = Logger::LogCode;

struct Notebook : ILogger {
    std::vector<LogInfo> entries;
    std::function<void()> noted;

    void Log(const LogInfo& entry) override {
        entries.push_back(entry);
        if (noted) noted();
    }
    LogInfo Take() {
        EXPECT_EQ(entries.size(), 1u);
        LogInfo entry = entries.at(0);
        entries.clear();
        return entry;
    }
};

class LoggerTest : public testing::Test {
protected:
    void SetUp() override {
        Log::SetPrinting(false);
        Logger::Start();
    }

    std::shared_ptr<Notebook> Add() {
        auto notebook = std::make_shared<Notebook>();
        Logger::AddLogger(notebook);
        notebook->entries.clear();
        return notebook;
    }
};

}  // namespace

TEST_F(LoggerTest, CodedMessagesAreParsed) {
    const auto notebook = Add();
    Logger::Log(LogCode::BackupException, "m]:[", "d]");
    const LogInfo coded = notebook->Take();
    EXPECT_EQ(coded.logCode, LogCode::BackupException);
    EXPECT_EQ(coded.type, LogType::Error);
    EXPECT_EQ(coded.message, "m]:[");
    EXPECT_EQ(coded.details, "d]");
    EXPECT_TRUE(coded.cameFromMainThread);

    Logger::Log(LogCode::CurlError, "m");
    EXPECT_EQ(notebook->Take().type, LogType::Log);
}

TEST_F(LoggerTest, OtherMessagesAreClassified) {
    const struct {
        std::string text;
        LogCode code;
        std::string message, details;
        LogType type = LogType::Warning;
    } cases[] = {
        {"[logCode:Nonsense]:[logMessage:m]:[logDetails:d]", LogCode::None,
         "[logCode:Nonsense]:[logMessage:m]:[logDetails:d]", ""},
        {"Curl error 7", LogCode::CurlError, "Curl error 7", "", LogType::Log},
        {"The character with Unicode value 9 is missing", LogCode::GlyphWarning, "Missing glyph",
         "The character with Unicode value 9 is missing"},
        {"an Error while downloading Asset Bundle", LogCode::AssetBundleDownloadFail,
         "an Error while downloading Asset Bundle", ""},
        {"a\nb", LogCode::None, "a\nb", ""},
        {std::string(300, 'a'), LogCode::None, std::string(200, 'a') + "...", ""},
    };
    for (auto& [text, code, message, details, type] : cases) {
        const LogInfo entry(text, "Corvex::Lamp::Light()\n", LogType::Warning, true);
        EXPECT_EQ(entry.logCode, code) << text;
        EXPECT_EQ(entry.message, message);
        EXPECT_EQ(entry.details, details);
        EXPECT_EQ(entry.type, type) << text;
    }
}

TEST_F(LoggerTest, SomeMessagesAreLoggedOnlyOnce) {
    const auto notebook = Add();
    for (int i = 0; i < 3; ++i) Log::Error("Screen position out of view frustum");
    EXPECT_EQ(notebook->Take().logCode, LogCode::EngineScreenPositionOutOfFrustrum);

    Logger::SetIgnoreWarnings(true);
    Log::Warning("a warning");
    Logger::SetIgnoreWarnings(false);
    EXPECT_TRUE(notebook->entries.empty());
}

TEST_F(LoggerTest, PositionIsTheFirstGameFunctionOnTheStack) {
    const LogInfo entry("a",
                        "Engine::Log::Write(Engine::LogType, std::string const&)\n"
                        "void Corvex::Assertions::Assert::AreEqual<int, int>(int const&, int const&)\n"
                        "Engine::Guard()\n"
                        "Corvex::GameModel::Shuffle(int)\n",
                        LogType::Warning, true);
    EXPECT_EQ(entry.GetPosition(), "Corvex::GameModel::Shuffle");
    EXPECT_EQ(entry.GetFormattedCallstack(), "Engine::Guard\nCorvex::GameModel::Shuffle\n\n");
}

TEST_F(LoggerTest, NewLoggerGetsTheLastHundredEntries) {
    for (int i = 0; i < 150; ++i) Log::Info("{}", i);
    const auto late = std::make_shared<Notebook>();
    Logger::AddLogger(late);
    ASSERT_EQ(late->entries.size(), 100u);
    EXPECT_EQ(late->entries.front().message, "50");
}

TEST_F(LoggerTest, LoggersCanLogAndThrow) {
    const auto talkative = Add(), broken = Add(), quiet = Add();
    talkative->noted = [] { Log::Info("noted"); };
    broken->noted = [] { throw std::runtime_error("on purpose"); };
    Log::Info("a");

    ASSERT_FALSE(talkative->entries.empty());
    EXPECT_EQ(talkative->entries.front().message, "a");
    std::vector<std::string> heard;
    for (auto& entry : quiet->entries) heard.push_back(entry.message);
    EXPECT_EQ(std::ranges::count(heard, "a"), 1);
    EXPECT_NE(
        std::ranges::find_if(heard, [](auto& text) { return text.starts_with("Exception in Logger.EngineLog: "); }),
        heard.end());
}

TEST_F(LoggerTest, EntriesOfOtherThreadsAreLoggedOnTheMainThread) {
    const auto notebook = Add();
    std::thread([] { Log::Info("lost, as there is no hub yet"); }).join();
    Engine::SceneObject::Create("Hub").AddComponent<MainThreadDispatcher>();
    std::thread([] { Log::Info("a"); }).join();
    EXPECT_TRUE(notebook->entries.empty());
    Engine::World::Get().Step(0.1);
    EXPECT_FALSE(notebook->Take().cameFromMainThread);
}

TEST_F(LoggerTest, LogFileIsWritten) {
    Engine::Files::SetDataFolder(testing::TempDir() + "lantern-harbor-log-" + std::to_string(getpid()));
    Logger::AddLogger(std::make_shared<LoggerFile>("log.txt", false));
    Log::Warning("a");
    const std::string text = Engine::Files::Read(Engine::Files::GetDataFolder() / "log.txt").value_or("");
    EXPECT_TRUE(text.ends_with("\nWarning: [:False] - a\n")) << text;
    std::filesystem::remove_all(Engine::Files::GetDataFolder());
}

TEST_F(LoggerTest, ErrorsAreSentToTheCrashReporter) {
    Engine::Files::SetDataFolder(testing::TempDir() + "lantern-harbor-crash-" + std::to_string(getpid()));
    const auto path = Engine::Files::GetDataFolder() / "crash-reports.txt";
    Services::Install();
    ICrashReporter::instance->Init("", "1.0.0:Develop", "");
    ICrashReporter::instance->SetUserId("7");
    ICrashReporter::instance->SetCustomKey("Environment", "Develop");
    Logger::AddLogger(std::make_shared<LoggerCrashlytics>());
    Log::Info("a");
    EXPECT_EQ(Engine::Files::Read(path), std::nullopt);
    Log::WriteException(std::make_exception_ptr(std::runtime_error("b")));
    const std::string report = Engine::Files::Read(path).value_or("");
    EXPECT_TRUE(report.starts_with("Type: Log\nLogCode: None\nMessage: a\nDetails: \nCameFromMainThread: True\n")) << report;
    EXPECT_NE(report.find("\n=== std::runtime_error: b (version 1.0.0:Develop, player 7)\n"), std::string::npos) << report;
    EXPECT_NE(report.find("\nEnvironment: Develop\n"), std::string::npos) << report;
    std::filesystem::remove_all(Engine::Files::GetDataFolder());
}

}  // namespace Corvex
