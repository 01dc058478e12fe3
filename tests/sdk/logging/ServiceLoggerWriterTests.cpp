#include "sdk/common/logging/ServiceLoggerWriter.h"

#include <gmock/gmock.h>

#include <fstream>

#include "engine/core/Clock.h"
#include "engine/platform/Files.h"
#include "sdk/Folder.h"
#include "sdk/common/logging/Logger.h"
#include "sdk/http/Services.h"

namespace Vantor::CommonSdk {
namespace {

using Engine::Json;

const Logger& game = LoggerManager::GetLogger("Game.Part");

class ServiceLoggerWriterTests : public testing::Test, protected Frames {
protected:
    ServiceLoggerWriterTests() {
        Engine::Clock::Stop();
        Engine::Files::SetDataFolder(folder.path);
        LoggerManager::RemoveWriter("Engine");
        Start();
    }

    void Start() {
        options.httpService = service;
        options.executor = executor;
        options.appBehavior = app;
        options.context = std::make_shared<CommonContext>(
            CommonSettings(), PlatformIdentifiersFactory(std::make_shared<IPlatformIdentifiersNative>(), executor), executor);
        options.retryBackoff = std::make_shared<FixedBackoff>(30'000);
        options.cacheDir = folder.path / "Logger";
        LoggerManager::AddWriter(ServiceLoggerWriter::Create(options));
        LoggerManager::SetDefaultLogLevel(LogLevel::Info);
    }
    // Simulates that the process was killed and started again.
    void Restart() {
        LoggerManager::RemoveWriter("Service");
        service->waiting.clear();
        service->sent.clear();
        app = std::make_shared<CommonAppBehavior>();
        thread = EngineThread::Create(app);
        executor = std::make_shared<EngineExecutor>(thread);
        Start();
    }

    void Wait(int milliseconds) {
        for (int i = 0; i < milliseconds; i += 50) {
            Engine::Clock::Advance(0.05001);
            Step();
        }
    }
    // Returns the entries of the last request, for example "text*2 Error, ".
    std::string GetSent() const {
        std::string sent;
        if (service->sent.empty()) return sent;
        const Json body = Json::parse(*service->sent.back().body.Get());
        for (const Json& entry : body.at("logs")) {
            sent += fmt::format("{}*{} {}, ", entry.at("message").get<std::string>(), entry.at("visits").get<int>(),
                                entry.at("level").get<std::string>());
        }
        return sent;
    }
    int CountFiles() const {
        int count = 0;
        for (auto& entry : std::filesystem::recursive_directory_iterator(options.cacheDir)) count += entry.is_regular_file();
        return count;
    }

    const Folder folder;
    const std::shared_ptr<ManualHttpService> service = std::make_shared<ManualHttpService>(executor);
    ServiceLoggerWriter::Options options{.endpoint = "https://logs.example.com/logs/submit"};
};

TEST_F(ServiceLoggerWriterTests, EqualRecordsAreMergedAndABurstIsSentInOneRequest) {
    game.Warn("a");
    game.Error(MakeError("too late"), "a");
    game.Info("a");
    game.Log(LogLevel::Info, {}, "b", {.context = "level 7"});
    game.Debug("c");
    Wait(150);
    ASSERT_EQ(service->sent.size(), 1);
    EXPECT_EQ(GetSent(), "a*3 Error, b*1 Info, ");
    const auto& request = service->sent[0];
    EXPECT_EQ(request.uri.GetText(), "https://logs.example.com/logs/submit");
    const Json body = Json::parse(*request.body.Get());
    EXPECT_EQ(body["context"]["platform"], "Handheld");
    const Json entry = body["logs"][1];
    EXPECT_EQ(entry["logContext"], "level 7");
    EXPECT_EQ(entry["method"], "TestBody");
    EXPECT_EQ(entry["path"], "ServiceLoggerWriterTests.cpp");
    EXPECT_FALSE(entry.contains("exception") || entry.contains("stackTrace"));
    EXPECT_EQ(body["logs"][0]["category"], "Game.Part");
}

TEST_F(ServiceLoggerWriterTests, LongBurstDoesNotDelayItsFirstRecord) {
    for (int i = 0; i < 6; ++i) {
        game.Info("a");
        EXPECT_TRUE(service->sent.empty());
        Wait(50);
    }
    EXPECT_EQ(GetSent(), "a*6 Info, ");
}

TEST_F(ServiceLoggerWriterTests, FailedRequestsAreRetriedUnlessTheServerRejectsThem) {
    game.Info("a");
    Wait(200);
    service->Fail(HttpServiceTimeoutException());
    game.Info("b");
    Wait(29'000);
    EXPECT_EQ(service->sent.size(), 1);
    Wait(1500);
    EXPECT_EQ(GetSent(), "a*1 Info, ");
    service->Answer(500);
    Wait(31'000);
    ASSERT_EQ(service->sent.size(), 3);
    EXPECT_EQ(GetSent(), "a*1 Info, ");
    service->Answer(204);
    Wait(300);
    EXPECT_EQ(GetSent(), "b*1 Info, ");
    service->Answer(400);   // rejected requests aren't sent again
    Wait(60'000);
    EXPECT_EQ(service->sent.size(), 4);
}

TEST_F(ServiceLoggerWriterTests, PendingRecordsSurviveAPauseAndARestart) {
    game.Info("on its way");
    Wait(200);
    game.Info("waiting");
    game.Info("waiting");
    app->Pause();
    game.Info("too late");
    for (int i = 0; i < 2; ++i) {   // the second restart comes before the server has answered
        Restart();
        EXPECT_EQ(GetSent(), "on its way*1 Info, ");
    }
    service->Answer(200);
    Wait(200);
    EXPECT_EQ(GetSent(), "waiting*2 Info, ");
    service->Answer(200);
    EXPECT_EQ(CountFiles(), 0);
    EXPECT_TRUE(std::filesystem::is_empty(options.cacheDir));
}

TEST_F(ServiceLoggerWriterTests, FullQueueDropsItsOldestRecordsAndReportsIt) {
    options.maxQueueSize = 4;
    Restart();
    game.Info("first");
    Wait(200);   // "first" is being sent from here on
    for (int i = 0; i < 4; ++i) game.Info(std::to_string(i));
    app->Pause();
    EXPECT_EQ(CountFiles(), 6);   // one of the files is a marker
    for (int i = 4; i < 6; ++i) game.Info(std::to_string(i));
    EXPECT_EQ(CountFiles(), 4);
    service->Fail(HttpServiceTimeoutException());
    Wait(31'000);
    EXPECT_EQ(GetSent(), "first*1 Info, Cache maximum size exceeded, pruning oldest keys.*2 Error, ");
    service->Answer(200);
    Wait(200);
    EXPECT_EQ(GetSent(), "2*1 Info, 3*1 Info, 4*1 Info, 5*1 Info, ");
}

TEST_F(ServiceLoggerWriterTests, DamagedEntriesDoNotAffectOthers) {
    game.Info("good");
    app->Pause();
    const auto batch = std::filesystem::directory_iterator(options.cacheDir)->path();
    std::filesystem::create_directories(options.cacheDir / "empty");
    std::ofstream(options.cacheDir / "empty" / ".inflight");
    std::ofstream(batch / "a") << "{";
    std::ofstream(batch / "b") << R"({"guid": "../../../outside", "level": "Error"})";
    std::ofstream(batch / ".draft-1-1") << "{";
    Restart();
    Wait(300);
    EXPECT_THAT(GetSent(), testing::HasSubstr("good*1 Info, "));
    EXPECT_EQ(GetSent().find("outside"), std::string::npos);
    service->Answer(200);
    EXPECT_EQ(CountFiles(), 0);
}

TEST_F(ServiceLoggerWriterTests, EngineLogMessagesAreSentToo) {
    options.engineLogging = true;
    Restart();
    Engine::Log::SetPrinting(false);
    Engine::Log::Error("broken");
    Engine::Log::Info("fine");
    Engine::Log::Error("ServiceLoggerWriter: from here");
    LoggerManager::SetDefaultLogLevel(LogLevel::None);
    Engine::Log::Error("not wanted");
    Wait(200);
    EXPECT_EQ(GetSent(), "broken*1 Error, fine*1 Info, ");
}

}  // namespace
}  // namespace Vantor::CommonSdk
