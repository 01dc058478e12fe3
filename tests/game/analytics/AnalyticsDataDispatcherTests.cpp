#include "game/analytics/hub/AnalyticsDataDispatcher.h"

#include <gtest/gtest.h>

#include <thread>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "game/analytics/AnalyticsSpy.h"
#include "game/analytics/hub/LoggerAnalytics.h"
#include "game/analytics/records/AnalyticsLevelData.h"
#include "game/analytics/records/AppRecords.h"
#include "game/analytics/records/LevelFeatureRecords.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

class AnalyticsDataDispatcherTest : public testing::Test {
protected:
    AnalyticsDataDispatcherTest() { Engine::Log::SetPrinting(false); }
    ~AnalyticsDataDispatcherTest() override { Engine::World::Reset(); }

    void Win(int number, AnalyticsFireMode mode = AnalyticsFireMode::Instant) {
        analytics.FireLevelWon(AnalyticsLevelData().SetAbsoluteNumber(number), mode);
    }
    void LogLine(Engine::LogType type, const std::string& position = "") {
        AnalyticsLogData data;
        data.logType = type;
        analytics.FireLogEvent(data.SetPosition(position), AnalyticsFireMode::Instant);
    }

    AnalyticsDataDispatcher& analytics =
        *Engine::SceneObject::Instantiate(
             *Engine::Templates::Parse("<object><AnalyticsDataDispatcher/><MainThreadDispatcher/></object>"))
             .GetComponent<AnalyticsDataDispatcher>();
};

// Records the numbers of won levels, and calls `act` for each event.
struct Sink : AnalyticsDataDispatcherBase {
    void OnLevelWon(const AnalyticsEventArgs<AnalyticsLevelData>& e) {
        numbers.push_back(e.eventData->GetAbsoluteNumber().value_or(0));
        if (act) act();
    }
    void OnLog(const AnalyticsEventArgs<AnalyticsLogData>&) {
        ++logs;
        if (act) act();
    }
    std::vector<int> Take() { return std::exchange(numbers, {}); }

    std::vector<int> numbers;
    int logs = 0;
    std::function<void()> act;
};

using Numbers = std::vector<int>;

}  // namespace

TEST_F(AnalyticsDataDispatcherTest, LateSinksReceiveTheLatestEvents) {
    Win(0);   // this event is sent before any sink listens
    Sink early, late;
    analytics.onLevelWon.Add<&Sink::OnLevelWon>(&early);
    for (int i = 1; i <= 61; ++i) Win(i);
    early.Take();

    analytics.onLevelWon.Add<&Sink::OnLevelWon>(&late);
    late.act = [&] {
        if (late.numbers.size() == 1) Win(100);
    };
    analytics.InvokeMissingEvents(late);
    EXPECT_EQ(early.Take(), Numbers{100});   // other sinks get new events at once, even while `late` receives old ones
    const Numbers heard = late.Take();
    EXPECT_EQ(heard.size(), 61u);
    EXPECT_EQ(heard.front(), 2);
    EXPECT_EQ(heard.back(), 61);

    analytics.onLevelWon.Remove<&Sink::OnLevelWon>(&late);
    Win(5);
    EXPECT_EQ(late.Take(), Numbers());
}

TEST_F(AnalyticsDataDispatcherTest, EventsContainTheCallersRecordInsteadOfACopy) {
    AnalyticsSpy spy(analytics);
    const auto offer = std::make_shared<AnalyticsContinueData>();
    analytics.FireContinueShown(offer);
    offer->SetCosts(30);
    analytics.FireContinueUsed(offer);
    analytics.FirePairsVisited();
    ASSERT_EQ(spy.events.size(), 3u);
    EXPECT_EQ(spy.events[0].second, offer);
    EXPECT_EQ(spy.events[1].second, offer);
    EXPECT_EQ(spy.events[2].first, "PairsVisited");
    EXPECT_EQ(ToText(*spy.events[2].second), "");
}

TEST_F(AnalyticsDataDispatcherTest, FailingSinkDoesNotAffectOthers) {
    std::string log;
    const int token = Engine::Log::AddListener(
        [&](const std::string& message, const std::string&, Engine::LogType) { log += message + '\n'; });
    Sink failing, other;
    failing.act = [] { throw std::runtime_error("on purpose"); };
    analytics.onLevelWon.Add<&Sink::OnLevelWon>(&failing);
    analytics.onLevelWon.Add<&Sink::OnLevelWon>(&other);
    Win(1);
    EXPECT_EQ(other.Take(), Numbers{1});
    analytics.InvokeMissingEvents(other);
    EXPECT_EQ(other.Take(), Numbers{1});
    EXPECT_NE(log.find("Sink]OnLevelWon and invocation ["), log.npos) << log;
    EXPECT_NE(log.find("on purpose"), log.npos) << log;
    Engine::Log::RemoveListener(token);
}

TEST_F(AnalyticsDataDispatcherTest, CachedEventsAreSentWhenAnErrorIsLogged) {
    Sink sink;
    analytics.onLevelWon.Add<&Sink::OnLevelWon>(&sink);
    for (int i = 1; i <= 61; ++i) Win(i, AnalyticsFireMode::GeneralCache);
    Win(70, AnalyticsFireMode::LevelCache);
    analytics.ClearCachedLevelEvents();
    Win(71, AnalyticsFireMode::LevelCache);
    LogLine(Engine::LogType::Warning);
    LogLine(Engine::LogType::Error, "Corvex::Ads::AdMob::AdIntegration::Load");
    EXPECT_EQ(sink.Take(), Numbers());

    LogLine(Engine::LogType::Error);
    const Numbers heard = sink.Take();
    ASSERT_EQ(heard.size(), 61u);
    EXPECT_EQ(heard[0], 71);
    EXPECT_EQ(heard[1], 2);
    LogLine(Engine::LogType::Error);
    EXPECT_EQ(sink.Take(), Numbers());
}

TEST_F(AnalyticsDataDispatcherTest, LoggingInsideASinkDoesNotRecurse) {
    Logger::Start();
    Logger::AddLogger(std::make_shared<LoggerAnalytics>(&analytics));
    Sink sink;
    analytics.onLog.Add<&Sink::OnLog>(&sink);
    sink.act = [] { Engine::Log::Error("This goes on and on"); };
    Engine::Log::Error("It begins");
    EXPECT_EQ(sink.logs, 1);
    analytics.InvokeMissingEvents(sink);
    EXPECT_EQ(sink.logs, 2);
    sink.act = nullptr;
    Engine::Log::Info("Nothing happened");
    Engine::Log::Warning("Something happened");
    EXPECT_EQ(sink.logs, 3);
}

TEST_F(AnalyticsDataDispatcherTest, EventsOfOtherThreadsAreSentInTheNextFrame) {
    Sink sink;
    analytics.onLevelWon.Add<&Sink::OnLevelWon>(&sink);
    std::thread([&] { Win(1); }).join();
    EXPECT_EQ(sink.Take(), Numbers());
    Engine::World::Get().Step(0.1);
    EXPECT_EQ(sink.Take(), Numbers{1});
}

TEST(AnalyticsDataDispatcherFile, EventsAreWrittenToAFileForDevelopers) {
    setenv("LANTERN_HARBOR_DEVELOPMENT", "1", true);
    Engine::Clock::Stop(Engine::UtcTime(std::chrono::milliseconds(1500)));
    const auto tree = Engine::Templates::Parse("<object><AnalyticsDataDispatcher/></object>");
    auto& analytics = *Engine::SceneObject::Instantiate(*tree).GetComponent<AnalyticsDataDispatcher>();
    analytics.FirePairsVisited();
    analytics.FireLog(AnalyticsLogData().SetStackTrace("a\nb").SetCode({}).SetIsMainThread(true));
    EXPECT_EQ(Engine::Files::Read(Engine::Files::GetDataFolder() / "analytics.txt"),
              "1970-01-01 00:00:01.5 PairsVisited\n"
              "1970-01-01 00:00:01.5 Log log.stackTrace=a|b log.isMainThread=True\n");
}

}  // namespace Corvex::AnalyticsDataDispatching
