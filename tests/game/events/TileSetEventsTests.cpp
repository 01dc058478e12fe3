#include "game/events/tilesets/TileSetEvents.h"

#include "engine/scene/World.h"
#include "game/events/CalendarTest.h"
#include "game/state/events/TileSetEventSetting.h"

namespace Corvex::Zuzivaz {

using namespace std::chrono_literals;
using Engine::Clock;

// Starts at 20:00 local time on a day in June, just before the player reaches the first level of the event.
class TileSetEventsTest : public CalendarTest {
protected:
    TileSetEventsTest() {
        StopAt(20h);
        GetConfiguration().contentContainer->tileSets.clear();
        for (const int id : {1, 2, 3, 4, 5}) Add(id);
        GetConfiguration().ui.tileSetEvent.minLevel = 5;
        Begin();
    }
    static void StopAt(std::chrono::seconds timeOfDay) {
        const auto local = std::chrono::sys_days(2026y / 6 / 15) + timeOfDay;
        Clock::Stop(local - Clock::GetLocalOffset(local));
    }
    ContentContainer::TileSet& Add(int id) {
        auto& tileSet = GetConfiguration().contentContainer->tileSets.emplace_back();
        tileSet.tileSetId = id;
        tileSet.eventData = {.goal = 60, .weight = 10, .obtainable = true};
        return tileSet;
    }
    ContentContainer::TileSet& Get(int id) {
        return *std::ranges::find(GetConfiguration().contentContainer->tileSets, id, &ContentContainer::TileSet::tileSetId);
    }
    void Begin() {
        events = &Engine::SceneObject::Create("TileSetEvents").AddComponent<TileSetEvents>();
        if (!hub->IsInitialized()) hub->StartRoutine(hub->Start());
        for (int i = 0; i < 5; ++i) Step();
    }
    void End() {
        events->GetObject().Destroy();
        Step();
        GetEvent().SetIsInLevel(false);   // this state isn't saved
    }
    void ReachLevel() {
        GetProgress().SetMaxLevel(5);
        Step();
    }
    void Win(int slot) {
        GetEvent().SetLevelsPlayedInSession(slot + 1);
        GetEvent().SetTileSetWon(slot, true);
    }
    TileSetEventSetting& GetEvent() { return GetProgress().GetTileSetEvent(); }
    std::map<int, int> CountDrawn(int draws = 200) {
        std::map<int, int> drawn;
        for (int i = 0; i < draws; ++i) {
            for (const auto* tileSet : TileSetEvents::DrawTileSets().events) ++drawn[tileSet->tileSetId];
        }
        return drawn;
    }

    Engine::Handle<TileSetEvents> events;
};

TEST_F(TileSetEventsTest, FirstTileSetsAreDrawnAtTheFirstLevelOfTheEvent) {
    EXPECT_FALSE(events->IsReady());
    EXPECT_FALSE(GetEvent().HasLevels());
    ReachLevel();
    EXPECT_TRUE(events->IsReady());
    EXPECT_TRUE(GetEvent().HasLevels());
    EXPECT_EQ(GetEvent().GetWinChance(), 1);
    EXPECT_EQ(GetEvent().GetHardLevelIndex(), -1);
    EXPECT_EQ(analytics->Get("TileSetEventStarted").size(), 1u);
    EXPECT_NEAR(GetProgress().GetTileSetEventsSecondsLeft(), std::chrono::duration<double>(7h).count(), 1);
}

// The state of the event before 3:00, and what is expected after 3:00.
struct Night {
    const char* name;
    std::function<void(TileSetEventSetting&)> before;
    bool isDrawn, canBeUpdated;

    friend void PrintTo(const Night& each, std::ostream* out) { *out << each.name; }
};
struct Device {
    const char* zone;
    bool isClosed;   // the game is closed at 3:00

    friend void PrintTo(const Device& each, std::ostream* out) { *out << (each.isClosed ? "closed in " : "open in ") << each.zone; }
};
class TileSetNights : public TileSetEventsTest, public testing::WithParamInterface<std::tuple<Night, Device>> {
protected:
    TileSetNights() {
        Clock::SetLocalZone(std::get<Device>(GetParam()).zone);
        StopAt(20h);
        GetProgress().SetTileSetEventsSecondsLeft(0);
    }
    ~TileSetNights() override { Clock::SetLocalZone(zone); }

    const std::string zone = Clock::GetLocalZone();
};

TEST_P(TileSetNights, TileSetsAreDrawnAnewAtThreeUnlessInUse) {
    const auto& [night, device] = GetParam();
    ReachLevel();
    GetEvent().SetLevelsPlayedInSession(3);
    night.before(GetEvent());
    StopAt(24h + 2h + 59min);
    Step();
    EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), 3);
    if (device.isClosed) End();
    StopAt(24h + 3h + 1s);
    if (device.isClosed) Begin();
    Step();
    const bool isDrawn = night.isDrawn || (device.isClosed && !night.canBeUpdated);
    EXPECT_EQ(GetEvent().GetLevelsPlayedInSession(), isDrawn ? 0 : 3);
    EXPECT_EQ(GetEvent().GetCanBeUpdated(), night.canBeUpdated);
    EXPECT_NEAR(GetProgress().GetTileSetEventsSecondsLeft(), std::chrono::duration<double>(24h).count(), 2);
}
INSTANTIATE_TEST_SUITE_P(All, TileSetNights, testing::Combine(testing::Values(
    Night{"nothing won", [](auto&) {}, true, false},
    Night{"in a level", [](auto& event) { event.SetIsInLevel(true); }, false, false},
    Night{"a gift is waiting", [](auto& event) { for (int i = 0; i < 3; ++i) event.SetTileSetWon(i, true); }, false, true},
    Night{"the gift was taken", [](auto& event) {
        for (int i = 0; i < 3; ++i) event.SetTileSetWon(i, true);
        event.SetGiftClaimed(true);
    }, true, false}), testing::Values(Device{"Asia/Tokyo", false}, Device{"America/New_York", true})));

TEST_F(TileSetEventsTest, TileSetsDrawnAfterMidnightLastUntilTheNextNight) {
    StopAt(24h + 1h);
    ReachLevel();
    EXPECT_NEAR(GetProgress().GetTileSetEventsSecondsLeft(), std::chrono::duration<double>(26h).count(), 1);
}

TEST_F(TileSetEventsTest, OnlyTileSetsThatCanStillBeCollectedAreDrawn) {
    GetProgress().GetTileSet(1).SetOwned(true);
    Get(2).eventData->obtainable = false;
    Get(3).eventData->timedEventData = {.start = {{12, 10}}, .daysDuration = 28};
    const auto drawn = CountDrawn();
    EXPECT_EQ(drawn.size(), 2u);
    EXPECT_TRUE(drawn.contains(4) && drawn.contains(5));
    EXPECT_EQ(TileSetEvents::DrawTileSets().expiredEventIds, std::vector{3});

    GetProgress().GetTileSet(4).SetOwned(true);
    GetProgress().GetTileSet(5).SetOwned(true);
    ReachLevel();
    EXPECT_TRUE(events->IsReady());
    EXPECT_FALSE(GetEvent().HasLevels());
}

TEST_F(TileSetEventsTest, WeightsDecideHowOftenATileSetIsDrawn) {
    Get(5).eventData->obtainable = false;
    Get(1).eventData->weight = 90;
    Get(2).eventData->weight = -1000;
    const auto drawn = CountDrawn(1000);
    EXPECT_GT(drawn.at(1), 3 * drawn.at(3));
    EXPECT_LT(drawn.contains(2) ? drawn.at(2) : 0, drawn.at(3));
    for (const int id : {1, 2, 3, 4}) Get(id).eventData->weight = -1;
    EXPECT_EQ(TileSetEvents::DrawTileSets().events.size(), 3u);
}

TEST_F(TileSetEventsTest, EndOfASeasonRemovesStonesButNoOwnedTileSets) {
    for (const int id : {1, 2}) {
        Get(id).eventData->timedEventData = {.start = {{12, 10}}, .daysDuration = 28};
        GetProgress().GetTileSet(id).SetCount(30);
    }
    GetProgress().GetTileSet(2).SetOwned(true);
    GetProgress().GetTileSet(3).SetCount(20);
    ReachLevel();
    EXPECT_EQ(GetProgress().GetTileSet(1).GetCount(), 0);
    EXPECT_EQ(GetProgress().GetTileSet(2).GetCount(), 30);
    EXPECT_EQ(GetProgress().GetTileSet(3).GetCount(), 20);
}

TEST_F(TileSetEventsTest, LevelsGetHarderWithTheNumberOfPlayedLevels) {
    struct {
        int played;
        float winChance;
        bool hasHardLevel;
    } cases[] = {{0, 1, false}, {1, 0.6f, false}, {14, 0.6f, false}, {15, 0.2f, true}};
    for (const auto& each : cases) {
        GetEvent().SetLevelsPlayed(each.played);
        const auto draw = TileSetEvents::DrawTileSets();
        EXPECT_EQ(draw.winChance, each.winChance) << each.played;
        EXPECT_EQ(draw.hardLevelIndex >= 0, each.hasHardLevel) << each.played;
    }
}

TEST_F(TileSetEventsTest, StonesOfOlderVersionsAreMigrated) {
    GetProgress().SetFromJsonDataLocally(Engine::Json::parse(R"({"tileSetCollections": {
        "0": {"tileSetId": 4, "collectedCount": 30}, "1": {"tileSetId": 4, "collectedCount": 35},
        "2": {"collectedCount": 9}, "3": {"tileSetId": 5, "collectedCount": 3}}})"));
    GetProgress().ConvertOldSettings();
    EXPECT_TRUE(GetProgress().HasTileSet(4));
    EXPECT_EQ(GetProgress().GetTileSet(5).GetCount(), 3);
    EXPECT_FALSE(GetProgress().HasTileSet(5));
}

}  // namespace Corvex::Zuzivaz
