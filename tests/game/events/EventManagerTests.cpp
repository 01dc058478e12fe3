#include "game/events/EventManager.h"

#include "game/analytics/hub/PlayerSnapshots.h"
#include "game/events/CalendarTest.h"
#include "game/state/events/BoosterSaleSetting.h"

namespace Corvex {

using namespace std::chrono_literals;

class EventManagerTest : public CalendarTest {
protected:
    bool TryActivate() {   // returns true if an event has begun
        bool hasBegun = false;
        const auto onActivated = [&]() -> CommandLibrary::CommandEnumerator { return SetFlag(hasBegun); };
        Run(manager->TryActivateEvent(sale, Placements::None, {}, onActivated));
        return hasBegun;
    }
    static CommandLibrary::CommandEnumerator SetFlag(bool& hasBegun) {
        hasBegun = true;
        co_return;
    }
    static constexpr const char* onSale = R"([{"type": "BoosterSale", "id": "sale", "numericId": 7}])";

    BoosterSaleSetting& sale = GetProgress().GetEvent<BoosterSaleSetting>();
};

TEST_F(EventManagerTest, EventsKeepTheirOrderAndInvalidEventsAreSkipped) {
    Use(R"([{"type": 9, "id": "a"}, {"type": 99, "id": "b"}, {"type": -1, "id": "c"}, {"id": "d"}, {"type": "Theme", "id": "e"},
            {"type": 2, "id": "f", "rankedRewards": 5}, {"type": "boostersale", "id": "g"}])");
    std::string ids;
    for (const auto& event : manager->GetParsedCorvexEvents()) ids += event->id;
    EXPECT_EQ(ids, "aeg");
    EXPECT_EQ(manager->GetAvailableEvent<BoosterSale>()->id, "g");
    EXPECT_EQ(manager->GetFittingConfiguration(CorvexEvent::EventTypes::BoosterSale)->id, "a");
    EXPECT_EQ(manager->GetEvent<Theme>([](const Theme& theme) { return theme.id != "e"; }), nullptr);
}

TEST_F(EventManagerTest, EventBeginsOnlyIfAllItsConditionsAreMet) {
    const struct {
        const char* name;
        const char* record;   // additional JSON members
        bool begins;
    } cases[] = {
        {"no conditions", "", true},
        {"already over", R"(, "end": {"endTimestamp": 1000})", false},
        {"begins later", R"(, "start": {"startTimestamp": 9000000000000})", false},
        {"for another segment", R"(, "segmentationId": "nobody")", false},
        {"for a later level", R"(, "triggers": {"reachedLevelNumber": 50})", false},
        {"after a delay", R"(, "cooldown": {"startCooldownSeconds": 600})", false},
    };
    for (const auto& [name, record, begins] : cases) {
        SCOPED_TRACE(name);
        sale.Reset();
        Use(fmt::format(R"([{{"type": "BoosterSale", "id": "sale", "numericId": 7{}}}])", record));
        EXPECT_EQ(TryActivate(), begins);
        EXPECT_EQ(sale.IsConfigurableActive(), begins);
        EXPECT_EQ(sale.GetCurrentConfig() != nullptr, begins);
        EXPECT_FALSE(TryActivate()) << "the event must not begin twice";
    }
    Wait(10min);
    EXPECT_TRUE(TryActivate()) << "the delay is over";
}

TEST_F(EventManagerTest, ActiveEventEndsIfItsTimeIsOverOrItIsRemoved) {
    const char* lastsAnHour = R"([{"type": "BoosterSale", "id": "sale", "numericId": 7, "end": {"durationInMs": 3600000}}])";
    const struct {
        const char* name;
        const char* calendar;
        std::chrono::seconds wait;
        const char* reason;
    } cases[] = {
        {"still running", lastsAnHour, 59min, ""},
        {"over", lastsAnHour, 61min, "ExpiredBoosterSale"},
        {"removed", "[]", 0min, "NoBoosterSale"},
        {"another numericId", R"([{"type": "BoosterSale", "id": "sale", "numericId": 8}])", 0min, "NoBoosterSale"},
    };
    for (const auto& [name, calendar, wait, reason] : cases) {
        SCOPED_TRACE(name);
        sale.Reset();
        Use(lastsAnHour);
        ASSERT_TRUE(TryActivate());
        Use(calendar);
        Wait(wait);
        const bool ends = *reason != 0;
        EXPECT_EQ(manager->CanDisable(sale), ends);
        EXPECT_TRUE(sale.IsAssigned()) << "CanDisable() must not change anything";
        EXPECT_EQ(manager->EndIfOver(sale, Placements::None), ends);
        EXPECT_EQ(sale.IsModifiedLocally(), !ends) << "the event's state must be reset";
    }
}

TEST_F(EventManagerTest, EventOfAWrongDateBeginsAgainOnceTheDateIsCorrected) {
    Use(R"([{"type": "BoosterSale", "id": "sale", "numericId": 7, "end": {"durationInMs": 3600000}}])");
    Wait(24h * 365);
    EXPECT_TRUE(TryActivate());
    Wait(-24h * 365);
    EXPECT_TRUE(TryActivate());
    Wait(-10min);   // small corrections of the clock are normal
    EXPECT_FALSE(TryActivate());
}

TEST_F(EventManagerTest, NextEventWaitsForTheCooldown) {
    Use(R"([{"type": "BoosterSale", "id": "sale", "end": {"durationInMs": 60000}, "cooldown": {"seconds": [3600]}}])");
    ASSERT_TRUE(TryActivate());
    Wait(2min);
    EXPECT_FALSE(TryActivate());
    EXPECT_FALSE(sale.IsAssigned());
    EXPECT_FALSE(manager->CanDisable(sale));
    Wait(59min);
    EXPECT_FALSE(TryActivate());
    Wait(1min);
    EXPECT_TRUE(manager->CanDisable(sale));
    EXPECT_TRUE(TryActivate());
}

TEST_F(EventManagerTest, CooldownOfAWrongDateEndsOnceTheDateIsCorrected) {
    Use(R"([{"type": "BoosterSale", "id": "sale", "end": {"durationInMs": 60000}, "cooldown": {"seconds": [3600]}}])");
    Wait(24h * 365);
    ASSERT_TRUE(TryActivate());
    Wait(2min);
    EXPECT_FALSE(TryActivate());
    Wait(-24h * 365);
    EXPECT_TRUE(manager->CanDisable(sale));
    EXPECT_TRUE(TryActivate());
}

TEST_F(EventManagerTest, ForcedEventIgnoresItsConditionsAndIsAnnounced) {
    Use(R"([{"type": "BoosterSale", "id": "sale", "end": {"endTimestamp": 1000}}])");
    int updates = 0;
    manager->corvexEventsUpdated.Add([&] { ++updates; });
    const auto event = manager->GetParsedCorvexEvents().front();
    EXPECT_FALSE(manager->ActivateEvent(sale, *event, Placements::DebugMenu, "DebugMenu", false));
    EXPECT_TRUE(manager->ActivateEvent(sale, *event, Placements::DebugMenu, "DebugMenu", true));
    EXPECT_EQ(updates, 1);
}

TEST_F(EventManagerTest, FutureEventsAreSortedAndTheActiveEventIsReported) {
    const auto at = [](std::chrono::seconds wait) { return Engine::Clock::GetUnixMilliseconds() + wait / 1ms; };
    Use(fmt::format(R"([{{"type": 9, "id": "late", "start": {{"startTimestamp": {}}}}}, {{"type": 9, "id": "sale", "subId": "may"}},
                        {{"type": 0, "id": "soon", "start": {{"startTimestamp": {}}}}}])", at(2h), at(1h)));
    const auto future = manager->GetFutureEvents();
    ASSERT_EQ(future.size(), 2u);
    EXPECT_EQ(future[0]->id + future[1]->id, "soonlate");

    ASSERT_TRUE(TryActivate());
    AnalyticsDataDispatching::AnalyticsPlayerProgressData progress;
    manager->FillEventPlayerProgressAnalytics(progress);
    EXPECT_EQ(ToText(progress), fmt::format("player.progress.events.BoosterSale.name=sale player.progress.events.BoosterSale.id=0 "
                                            "player.progress.events.BoosterSale.impressionId={} "
                                            "player.progress.events.BoosterSale=may", sale.GetImpressionId().GetValue()));
}

}  // namespace Corvex
