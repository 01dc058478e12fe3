#include <random>

#include "engine/graphics/Canvas.h"
#include "engine/scene/World.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/events/CalendarTest.h"
#include "game/events/streak/PopupStreakEvent.h"
#include "game/events/streak/StreakEventNodeView.h"
#include "game/events/streak/StreakEventStrikeView.h"
#include "game/maps/MapTest.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyStreakSetting.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/SuperBoosterSetting.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using enum LeaveLevelType;
using namespace std::chrono_literals;

// Plays levels without a board. Each level is won, lost or left, or remains unfinished because the game was killed.
class StreakTest : public CalendarTest {
protected:
    void Begin(EventSetting& setting, std::string_view record) {
        Use(fmt::format("[{}]", record));
        Run(manager->TryActivateEvent(setting));
        ASSERT_TRUE(setting.IsConfigurableActive());
    }
    void Start() { GetProgress().HandleLevelStart(context, level); }
    void Play(LeaveLevelType end) {
        Start();
        GetProgress().HandleLevelQuit(end, context, level);
    }
    void Restart() {   // handles an unfinished level as at the start of the game
        for (const auto& event : GetProgress().GetEvents()) event->HandleUnfinishedLevel();
    }

    static Zuzivaz::LevelData MakeLevel() {
        Zuzivaz::LevelData level;
        level.worldLevelIndex = {0, 3};
        return level;
    }

    Zuzivaz::LevelContext context;
    Zuzivaz::LevelData level = MakeLevel();
    LuckyStreakSetting& luck = GetProgress().GetEvent<LuckyStreakSetting>();
    StreakEventSetting& lighthouse = GetProgress().GetEvent<StreakEventSetting>();
    SuperBoosterSetting& booster = GetProgress().GetEvent<SuperBoosterSetting>();
};

TEST_F(StreakTest, WinsInARowEarnBoosters) {
    Begin(luck, R"({"type": "LuckyStreak", "id": "luck", "maxStreak": 3,
                    "rankedRewards": [{"requiredWins": 1, "booster": "Hint"}, {"requiredWins": 3, "booster": "Bomb"}]})");
    Play(Win);
    Play(AbortFromMap);
    Play(Win);
    EXPECT_EQ(luck.GetCurrentRewards(), std::vector<std::string>{"Hint"});
    Play(Win);
    Play(Win);
    EXPECT_EQ(luck.GetLuckyStreakLevel(), 3);
    EXPECT_EQ(luck.GetCurrentRewards().size(), 2u);
    Start();
    Restart();
    EXPECT_EQ(luck.GetLuckyStreakLevel(), 0) << "a level is lost if the game is killed";

    Play(Win);
    GetProgress().HandleLevelStart(Zuzivaz::TileSetLevelContext(), level);
    GetProgress().HandleLevelQuit(Lose, Zuzivaz::TileSetLevelContext(), level);
    EXPECT_EQ(luck.GetLuckyStreakLevel(), 1) << "tile-set levels don't count";
}

TEST_F(StreakTest, LuckyStreakOfOlderVersionsIsMigratedOnce) {
    const auto load = [&](const char* text) { GetProgress().SetFromJsonData(Engine::Json::parse(text)); };
    load(R"({"luckyStreaklevel": 2})");
    GetProgress().ConvertOldSettings();
    EXPECT_EQ(luck.GetLuckyStreakLevel(), 2);
    luck.Reset();   // resets the state, as the end of an event does
    GetProgress().ConvertOldSettings();
    EXPECT_EQ(luck.GetLuckyStreakLevel(), 0);
}

// Some events return with new dates, such as the spring event each year.
TEST_F(StreakTest, EventWithNewDatesStartsFromTheBeginning) {
    const auto use = [&](std::chrono::hours begins) {
        const std::int64_t start = Engine::Clock::GetUnixMilliseconds() + std::chrono::milliseconds(begins).count();
        Use(fmt::format(R"([{{"type": "StreakEvent", "id": "lighthouse", "nodesCount": 9, "strikesCount": 2,
                              "start": {{"startTimestamp": {}}}, "end": {{"endTimestamp": {}}}}}])", start, start + 200'000'000));
        Run(manager->TryActivateEvents(Placements::None));
    };
    use(-1h);
    Play(Win);
    EXPECT_EQ(lighthouse.GetCurrentFloor(), 1);
    Wait(24h * 30);
    Run(manager->TryActivateEvents(Placements::None));
    use(-1h);
    EXPECT_TRUE(lighthouse.IsActive());
    EXPECT_EQ(lighthouse.GetCurrentFloor(), 0);
}

TEST_F(StreakTest, WinsRaiseTheLighthouseFloorAndLossesCostStrikes) {
    Begin(lighthouse, R"({"type": "StreakEvent", "id": "lighthouse", "nodesCount": 6, "strikesCount": 2, "refillAtCheckPoint": true,
                     "checkpoints": [{"nodeId": 3, "bundleId": "gift"}]})");
    const struct {
        LeaveLevelType end;
        int node, strikes;
    } steps[] = {{Lose, 0, 1}, {AbortNoMoves, 0, 2},                                    // nobody falls below the ground floor
                 {Win, 1, 2}, {Win, 2, 2}, {Lose, 2, 1}, {Win, 3, 2}, {Win, 4, 2},      // the checkpoint restores all strikes
                 {Lose, 4, 1}, {Lose, 3, 2}, {Win, 4, 2}, {Win, 5, 2}, {Win, 6, 2}, {Lose, 6, 2}, {Win, 6, 2}};
    for (const auto& [end, node, strikes] : steps) {
        Play(end);
        EXPECT_EQ(lighthouse.GetCurrentFloor(), node);
        EXPECT_EQ(lighthouse.GetBalloonsLeft(), strikes);
    }
    EXPECT_TRUE(lighthouse.IsEventCompleted());
}

TEST_F(StreakTest, ProgressAboveAShortenedLighthouseIsKept) {
    const auto use = [&](int floors) {
        Use(fmt::format(R"([{{"type": "StreakEvent", "id": "lighthouse", "nodesCount": {}, "strikesCount": 2,
                              "checkpoints": [{{"nodeId": 3}}]}}])", floors));
    };
    use(9);
    Run(manager->TryActivateEvent(lighthouse));
    for (int i = 0; i < 6; ++i) Play(Win);
    use(4);
    for (const LeaveLevelType end : {Win, Lose, Lose, Lose}) Play(end);
    EXPECT_EQ(lighthouse.GetCurrentFloor(), 6);
    EXPECT_EQ(lighthouse.GetBalloonsLeft(), 2);
    use(9);
    Play(Win);
    EXPECT_EQ(lighthouse.GetCurrentFloor(), 7);
}

TEST_F(MapTest, ShortenedLighthouseShowsThePlayerOnItsTop) {
    Reach({1, 0});
    OpenMap();
    const auto manager = DataFramework::Get<EventManager>();
    StreakEventSetting& lighthouse = GetProgress().GetEvent<StreakEventSetting>();
    const auto event = manager->GetEvent<StreakEvent>([](auto&) { return true; });
    manager->ActivateEvent(lighthouse, *event, Placements::DebugMenu, "", true);
    for (int i = 0; i < 11; ++i) lighthouse.ClimbOneFloor();
    lighthouse.GrantReward(5);
    lighthouse.MarkChangesAsSeen();
    for (Engine::Json& each : GetConfiguration().events) {
        if (each.contains("nodesCount")) each.update({{"nodesCount", 5}, {"checkpoints", Engine::Json::array()}});
    }
    manager->ParseEvents();
    Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupStreakEvent>();
    Step(5);
    const auto getHeight = [](const Engine::Component& part) { return part.GetTransform().GetPosition().y; };
    const auto basket = Engine::World::Get().FindComponent<Zuzivaz::StreakEventStrikeView>();
    ASSERT_TRUE(basket);
    for (const auto& floor : Engine::World::Get().FindComponents<Zuzivaz::StreakEventNodeView>()) {
        EXPECT_GT(getHeight(*basket), getHeight(*floor));
    }
}

// The tap on the close button also fast-forwards the animation in the popup.
TEST_F(MapTest, LighthouseFadesOutIfItIsClosedDuringItsAnimation) {
    Reach({1, 0});
    OpenMap();
    const auto manager = DataFramework::Get<EventManager>();
    const auto event = manager->GetEvent<StreakEvent>([](auto&) { return true; });
    manager->ActivateEvent(GetProgress().GetEvent<StreakEventSetting>(), *event, Placements::DebugMenu, "", true);
    Step(1);
    TapPopup("Panel/CloseButton");   // closes the popup that explains the event
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupStreakEvent"; });
    Step(1.5);
    TapPopup("Panel/CloseButton");
    EXPECT_FALSE(Popup::PopupManager::GetInstance().HasOpenPopup());
    EXPECT_GT(Play::Find("PopupStreakEvent")->GetComponent<Engine::CanvasGroup>()->alpha, 0);
}

TEST_F(StreakTest, UnclaimedCheckpointIsPaidWhenTheLighthouseEnds) {
    Bundle& gift = GetConfiguration().bundles.emplace_back();
    gift.id = "gift";
    gift.goods[GoodType::Gold] = 50;
    GetConfiguration().PrepareData();
    Begin(lighthouse, R"({"type": "StreakEvent", "id": "lighthouse", "nodesCount": 6, "strikesCount": 2,
                     "end": {"durationInMs": 3600000},
                     "checkpoints": [{"nodeId": 1, "bundleId": "gift"}, {"nodeId": 3, "bundleId": "gift"}]})");
    Play(Win);
    const int before = hub->GetConsumables().GetGold();
    for (int i = 0; i < 2; ++i) {
        Wait(std::chrono::hours(2));
        Run(manager->TryActivateEvent(lighthouse));
        EXPECT_EQ(hub->GetConsumables().GetGold(), before + 50);
    }
}

TEST_F(StreakTest, OnlyLevelsThatWereNeverWonCountForTheLighthouse) {
    Begin(lighthouse, R"({"type": "StreakEvent", "id": "lighthouse", "nodesCount": 6, "strikesCount": 3})");
    GetLevel(0, 3).SetWinCount(1);
    Play(Win);
    Start();
    Restart();
    EXPECT_EQ(lighthouse.GetCurrentFloor(), 0);
    EXPECT_EQ(lighthouse.GetBalloonsLeft(), 3);
}

TEST_F(StreakTest, UnfinishedLevelFromBeforeTheEventCostsNoStrike) {
    GetProgress().HandleLevelStart(Zuzivaz::TileSetLevelContext(), level);
    Begin(lighthouse, R"({"type": "StreakEvent", "id": "lighthouse", "nodesCount": 6, "strikesCount": 3})");
    Restart();
    EXPECT_EQ(lighthouse.GetBalloonsLeft(), 3);
}

TEST_F(StreakTest, SuperBoosterIsEarnedByWinsAndLostWithALevel) {
    Begin(booster, R"({"type": "SuperBoosterEvent", "id": "bomb", "boosterType": "Bomb", "activationVsLevels": [2, 3],
                       "infiniteActivations": [1], "difficulty": [{"wins": 1, "winrate": 0.2, "chance": 1}]})");
    const auto needs = [&](int wins) {
        for (int i = 0; i < wins; ++i) {
            EXPECT_FALSE(booster.IsActivatedForBooster("bomb"));
            Play(Win);
        }
        EXPECT_TRUE(booster.IsActivatedForBooster("bomb")) << wins;
    };
    needs(2);
    EXPECT_EQ(booster.DrawDifficultyModifier(), 0);
    Play(Win);
    EXPECT_FLOAT_EQ(booster.DrawDifficultyModifier(), 0.2f);
    Restart();   // the game was killed during the level
    Start();
    EXPECT_FALSE(booster.GetShowLosingBooster()) << "the booster is already lost";
    needs(3);
    Play(Lose);
    needs(1);
    Play(AbortFromMap);
    needs(1);
}

TEST_F(StreakTest, SuperBoosterEventEndsAfterItsLastStep) {
    Begin(booster, R"({"type": "SuperBoosterEvent", "id": "bomb", "boosterType": "Bomb", "activationVsLevels": [1],
                       "infiniteActivations": []})");
    Play(Win);
    Play(Lose);
    EXPECT_TRUE(booster.GetIsUsedUp());
    booster.EndForPlayer();
    EXPECT_FALSE(booster.IsActive());

    booster.Reset();
    Begin(booster, R"({"type": "SuperBoosterEvent", "id": "none", "boosterType": "Bomb"})");
    Play(Win);
    EXPECT_FALSE(booster.IsActive()) << "the event doesn't say how many wins it needs";
}

TEST_F(StreakTest, StormBoosterIsLostWhenItsEventEnds) {
    Bundle& storm = GetConfiguration().bundles.emplace_back();
    storm.id = "StormBooster";
    storm.goods = {{GoodType::BoostStorm, 1}};
    GetConfiguration().PrepareData();
    const char* record = R"({"type": "SuperBoosterEvent", "id": "storm", "boosterType": "Storm", "activationVsLevels": [1]})";
    Begin(booster, record);
    Play(Win);
    EXPECT_TRUE(hub->GetConsumables().IsStormBoosterActive());
    Use("[]");
    EXPECT_FALSE(booster.TryValidate());
    EXPECT_FALSE(hub->GetConsumables().IsStormBoosterActive());
}

TEST_F(StreakTest, RandomLevelsNeverBreakTheRulesOfTheEvents) {
    Use(R"([{"type": "StreakEvent", "id": "lighthouse", "nodesCount": 9, "strikesCount": 3, "fallbackToStart": true,
             "checkpoints": [{"nodeId": 4}, {"nodeId": 7}]},
            {"type": "SuperBoosterEvent", "id": "bomb", "boosterType": "Bomb", "activationVsLevels": [2, 4]}])");
    Run(manager->TryActivateEvent(lighthouse));
    Run(manager->TryActivateEvent(booster));
    std::mt19937 random(7);
    for (int i = 0; i < 2000; ++i) {
        const int before = lighthouse.GetCurrentFloor();
        const int end = static_cast<int>(random() % 6);
        if (end == 5) {
            Start();
            Restart();
        } else {
            Play(end == 4 ? Win : static_cast<LeaveLevelType>(end));
        }
        const int node = lighthouse.GetCurrentFloor();
        ASSERT_TRUE(node == before || node == before + 1 || node == 0) << before << " to " << node;
        ASSERT_FALSE(node > before && lighthouse.GetShouldFall()) << "a fall would be shown after a win";
        ASSERT_GE(lighthouse.GetBalloonsLeft(), 1);
        ASSERT_LE(lighthouse.GetBalloonsLeft(), 3);
        ASSERT_LE(booster.GetCurrentWins(), 4);
        if (random() % 3 == 0) lighthouse.MarkChangesAsSeen();
    }
}

}  // namespace Corvex
