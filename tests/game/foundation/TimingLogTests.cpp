#include <gtest/gtest.h>

#include <thread>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "game/foundation/logging/LogContextHandler.h"
#include "game/foundation/logging/Logger.h"
#include "game/foundation/logging/StopwatchLogger.h"
#include "game/foundation/logging/TimeLogger.h"

namespace Corvex {
namespace {

using Engine::Clock;

class TimingLog : public testing::Test {
protected:
    void SetUp() override {
        setenv("LANTERN_HARBOR_DEVELOPMENT", "1", true);
        Clock::Stop();
        Engine::Log::SetPrinting(false);
        Engine::Log::AddListener(
            [this](const std::string& message, const std::string&, Engine::LogType) { lines.push_back(message); });
    }

    std::vector<std::string> lines;
};

}  // namespace

TEST_F(TimingLog, TimeMarksAreWrittenAtTheStartAndEndOfASection) {
    std::vector<std::string> written;
    TimeLogger::write = [&](const std::string& marks) { written.push_back(marks); };
    TimeLogger::Log("a");
    TimeLogger::LogStart("b");
    EXPECT_EQ(written.size(), 1u);
    TimeLogger::Log("c");
    TimeLogger::LogEnd("d");
    TimeLogger::FireLog();
    ASSERT_EQ(written.size(), 2u);
    EXPECT_EQ(std::ranges::count(written[1], '\n'), 3);
    EXPECT_TRUE(written[1].starts_with("TimeLogger: "));
    EXPECT_TRUE(written[1].ends_with(" : d\n"));
}

TEST_F(TimingLog, StepsOfAStopwatchAreIndented) {
    StopwatchLogger::AddEntry("too early");
    StopwatchLogger::StartLogging();
    Clock::Advance(0.25);
    for (const char* tag : {"StartA", "x", "EndA"}) StopwatchLogger::AddEntry(tag);
    StopwatchLogger::PrintLog(true);
    EXPECT_EQ(lines, (std::vector<std::string>{"SW: Reached 'StartA' after 250 MS (Total: 250)",
                                               "\tSW: Reached 'x' after 0 MS (Total: 250)",
                                               "SW: Reached 'EndA' after 0 MS (Total: 250)", ""}));

    lines.clear();
    StopwatchSlimLogger slim;
    for (const bool last : {false, true, false}) {
        Clock::Advance(0.5);
        slim.Log("a", last);
    }
    EXPECT_EQ(lines, std::vector<std::string>(3, "!!!SW_Log: a 500"));
}

TEST_F(TimingLog, LogContextIsBuiltOnceAFrameOnTheMainThread) {
    Logger::Start();
    LogContextHandler::sources.maxLevel = [] { return 7; };
    LogContextHandler::sources.page = [] { return std::optional<std::string>("Shop"); };
    LogContextHandler::SetLastBundleIdObtained("b");

    Clock::BeginFrame(0.1);
    EXPECT_FALSE(LogContextHandler::GetContext());
    EXPECT_FALSE(LogContextHandler::GetContext());
    Clock::BeginFrame(0.1);
    std::thread([] { EXPECT_FALSE(LogContextHandler::GetContext()); }).join();
    const auto context = LogContextHandler::GetContext();
    ASSERT_TRUE(context);
    EXPECT_EQ(context->substr(context->find('\n')), "\nmaxLvl: 7\npage: Shop\npopupStack: \nlastBundleId: b\n");

    Clock::BeginFrame(0.1);
    LogContextHandler::sources.maxLevel = [] { return 8; };
    std::thread([&] { EXPECT_EQ(LogContextHandler::GetContext(), context); }).join();
    EXPECT_NE(LogContextHandler::GetContext(), context);
}

}  // namespace Corvex
