#include <unistd.h>

#include <fstream>
#include <random>

#include <gtest/gtest.h>

#include "engine/core/Clock.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Log.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "game/Lives.h"
#include "game/Play.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/records/Product.h"
#include "game/events/TriggerManager.h"
#include "game/events/microevents/ActiveMicroEvents.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "services/Services.h"

namespace Corvex {
namespace {

using CommandLibrary::Commands;
using Goal = MicroEvent::Goal;
using Popup::PopupManager;
using namespace std::chrono_literals;

// Runs the whole game with the given micro events. The ID of each reward bundle is its amount of gold.
class TaskPlayer {
public:
    explicit TaskPlayer(const std::string& tasks, Engine::UtcTime now = std::chrono::sys_days(std::chrono::year(2026) / 3 / 2)) {
        Engine::Clock::Stop(now);
        Engine::World::Reset();
        Services::Install();
        DataFramework::GetInstance()->Init();
        Play::Until([] {
            return GetPlayer().IsInitialized() && DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived();
        });
        GameConfigurationWrapper& document = *DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
        document.offers.clear();
        document.microEvents = Engine::FromJson<std::vector<MicroEvent>>(Engine::Json::parse(tasks));
        for (const int gold : {1, 10, 100}) {
            Bundle& bundle = document.bundles.emplace_back();
            bundle.id = std::to_string(gold);
            bundle.goods = {{GoodType::Gold, gold}};
        }
        document.PrepareData();
    }
    ~TaskPlayer() { Engine::World::Reset(); }

    static int GetGold() { return GetPlayer().GetConsumables().GetGold(); }
    static MicroEventSetting& GetState(int index) {
        return GetPlayer().GetSettings().GetMicroEvents()[GetConfiguration().microEvents.at(index)];
    }

    // Shows completed goals and new micro events, as the map does. Closes gifts by taps.
    static void LookAtMap(int frames = 3000) {
        const auto triggers = DataFramework::Get<TriggerManager>();
        const auto look = Commands::RunOn(Commands::Sequence(triggers->GetMicroEventsManager().ShowPossibleCompleteGoals(),
                                                             triggers->ShowOnMap(false)), PopupManager::GetInstance());
        for (int i = 0; i < frames && look.IsRunning(); ++i) {
            if (i % 20 == 0 && PopupManager::GetInstance().HasOpenPopup()) Engine::Input::Tap(Engine::Canvas::referenceSize / 2.f);
            Engine::World::Get().Step(0.05);
        }
    }
};

struct Course {
    const char* name;
    const char* tasks;
    // For each level: how much it adds to the goals, and the player's gold after it.
    std::vector<std::pair<std::vector<std::pair<Goal, int>>, int>> levels;
};

const Course courses[] = {
    {"a chain whose second step starts with the surplus of the first",
     R"([{"id": "a", "numericId": 1, "triggers": {"onMenu": true},
          "goal": {"goal": "EarnStars", "target": 2, "rewardBundleId": "1"},
          "chainedME": "b", "cooldown": {"onlyOnce": true}},
         {"id": "b", "numericId": 2, "triggers": {"onMenu": true},
          "goal": {"goal": "EarnStars", "target": 4, "rewardBundleId": "10"},
          "isChained": true, "chainedME": "c", "cooldown": {"onlyOnce": true}},
         {"id": "c", "numericId": 3, "triggers": {"onMenu": true},
          "goal": {"goal": "WinLevels", "target": 1, "rewardBundleId": "100"},
          "isChained": true, "cooldown": {"onlyOnce": true}}])",
     {{{{Goal::EarnStars, 1}, {Goal::WinLevels, 1}}, 0},
      {{{Goal::EarnStars, 3}}, 1},
      {{{Goal::EarnStars, 1}}, 1},
      {{{Goal::EarnStars, 1}, {Goal::WinLevels, 1}}, 11},
      {{{Goal::WinLevels, 1}}, 111},
      {{{Goal::WinLevels, 1}, {Goal::EarnStars, 9}}, 111}}},
    {"a goal that can be reached twice",
     R"([{"id": "a", "numericId": 1, "triggers": {"onMenu": true}, "cooldown": {"onlyOnce": true},
          "goal": {"goal": "WinLevels", "target": 2, "rewardBundleId": "10", "repeatCount": 2}}])",
     {{{{Goal::WinLevels, 1}}, 0}, {{{Goal::WinLevels, 2}}, 10}, {{{Goal::WinLevels, 1}}, 10},
      {{{Goal::WinLevels, 1}}, 20}, {{{Goal::WinLevels, 5}}, 20}}},
    {"a quest of two runs",
     R"([{"id": "a", "numericId": 1, "triggers": {"onMenu": true},
          "goal": {"goal": "WinLevels", "target": 1, "rewardBundleId": "1"},
          "chainedME": "b", "cooldown": {"onlyOnce": true}},
         {"id": "b", "numericId": 2, "triggers": {"onMenu": true},
          "goal": {"goal": "EarnGold", "target": 1, "rewardBundleId": "10"},
          "isChained": true, "questRunsCount": 2, "cooldown": {"onlyOnce": true}}])",
     {{{{Goal::WinLevels, 1}}, 1}, {{{Goal::EarnGold, 1}}, 11}, {{{Goal::WinLevels, 1}}, 12}, {{{Goal::EarnGold, 1}}, 22},
      {{{Goal::WinLevels, 1}, {Goal::EarnGold, 1}}, 22}}},
    {"two goals in one level",
     R"([{"id": "a", "numericId": 1, "triggers": {"onMenu": true}, "cooldown": {"onlyOnce": true},
          "goal": {"goal": "WinLevels", "target": 1, "rewardBundleId": "1"}},
         {"id": "b", "numericId": 2, "triggers": {"onMenu": true}, "cooldown": {"onlyOnce": true},
          "goal": {"goal": "EarnStars", "target": 3, "rewardBundleId": "100"}}])",
     {{{{Goal::WinLevels, 1}, {Goal::EarnStars, 3}}, 101}, {{{Goal::WinLevels, 1}, {Goal::EarnStars, 3}}, 101}}},
};

}  // namespace

class MicroEventGoalsTest : public testing::Test {
protected:
    MicroEventGoalsTest() {
        Engine::Log::SetPrinting(false);
        Engine::Screen::SetSize(Engine::Canvas::referenceSize);
        std::filesystem::create_directories(folder);
        Engine::Files::SetDataFolder(folder);
    }
    ~MicroEventGoalsTest() override {
        std::error_code ignored;
        std::filesystem::remove_all(folder, ignored);
    }

    const std::filesystem::path folder = std::filesystem::temp_directory_path() / fmt::format("task-player-{}", getpid());
};

TEST_F(MicroEventGoalsTest, EachReachedGoalIsPaidOnce) {
    for (const Course& course : courses) {
        Engine::Files::SetDataFolder(folder / std::to_string(&course - courses));
        const TaskPlayer player(course.tasks);
        const int before = TaskPlayer::GetGold();
        TaskPlayer::LookAtMap();
        int number = 0;
        for (const auto& [gains, gold] : course.levels) {
            for (const auto& [goal, value] : gains) MicroEventSetting::ProgressFor(goal, value);
            for (int i = 0; i < 2; ++i) TaskPlayer::LookAtMap();
            EXPECT_EQ(TaskPlayer::GetGold() - before, gold) << course.name << ", level " << number;
            ++number;
        }
    }
}

TEST_F(MicroEventGoalsTest, GoldOfAGoalIsOnHoldUntilItIsShown) {
    int onHold = 0;
    const TaskPlayer player(R"([{"id": "a", "numericId": 1, "triggers": {"onMenu": true}, "cooldown": {"onlyOnce": true},
                                 "goal": {"goal": "WinLevels", "target": 1, "rewardBundleId": "10"}}])");
    UserConsumables& goods = GetPlayer().GetConsumables();
    TaskPlayer::LookAtMap();
    MicroEventSetting::ProgressFor(Goal::WinLevels, 1);
    goods.GoldChanged().Add([&](Setting<>&) { onHold = goods.GetHiddenAmount(GoodType::Gold); });
    TaskPlayer::LookAtMap();
    EXPECT_EQ(onHold, 10);
    EXPECT_EQ(goods.GetHiddenAmount(GoodType::Gold), 0);
}

TEST_F(MicroEventGoalsTest, ReachedGoalIsPaidEvenIfItsTimeIsOver) {
    const TaskPlayer player(R"([{"id": "a", "numericId": 1, "triggers": {"onMenu": true}, "cooldown": {"onlyOnce": true},
                                 "end": {"durationInMs": 3600000},
                                 "goal": {"goal": "WinLevels", "target": 1, "rewardBundleId": "10"}}])");
    const int before = TaskPlayer::GetGold();
    TaskPlayer::LookAtMap();
    MicroEventSetting::ProgressFor(Goal::WinLevels, 1);
    Engine::Clock::Stop(Engine::Clock::GetUtc() + 48h);
    DataFramework::Get<TriggerManager>()->EndItems(ItemEndReason::Expired);
    TaskPlayer::LookAtMap();
    EXPECT_EQ(TaskPlayer::GetGold(), before + 10);
    EXPECT_FALSE(TaskPlayer::GetState(0).IsRunning());
}

TEST_F(MicroEventGoalsTest, TilesShowTheWatermarkOfTheActiveEvent) {
    const TaskPlayer player(R"([{"id": "a", "numericId": 1, "triggers": {"onMenu": true}, "cooldown": {"onlyOnce": true},
                                 "chainedME": "b",
                                 "goal": {"goal": "CollectWatermarks", "target": 1, "rewardBundleId": "1"}},
                                {"id": "b", "numericId": 2, "triggers": {"onMenu": true}, "cooldown": {"onlyOnce": true},
                                 "isChained": true,
                                 "goal": {"goal": "CollectWatermarks", "target": 1, "rewardBundleId": "1"}}])");
    for (const char* running : {"a", "b"}) {
        for (int i = 0; i < 2; ++i) TaskPlayer::LookAtMap();
        const MicroEvent* marked = DataFramework::Get<TriggerManager>()->GetMicroEventsManager().GetCurrentWatermarkEvent();
        ASSERT_TRUE(marked);
        EXPECT_EQ(marked->id, running);
        MicroEventSetting::ProgressFor(Goal::CollectWatermarks, 1);
    }
}

// The chain is available on Mondays and Tuesdays. The player takes the first gift on Wednesday, or in the next week.
TEST_F(MicroEventGoalsTest, RepeatedChainStartsWithItsFirstStep) {
    const Engine::UtcTime monday = std::chrono::sys_days(std::chrono::year(2026) / 3 / 2);
    for (const auto late : {60h, 24h * 7 + 2h}) {
        Engine::Files::SetDataFolder(folder / std::to_string(late.count()));
        const TaskPlayer player(R"([{"id": "a", "numericId": 1, "triggers": {"onMenu": true},
                                     "start": {"startCron": "0 0 * * 1"}, "end": {"endCron": "0 0 * * 3"},
                                     "cooldown": {"seconds": [172800]},
                                     "goal": {"goal": "WinLevels", "target": 1, "rewardBundleId": "1"}, "chainedME": "b"},
                                    {"id": "b", "numericId": 2, "triggers": {"onMenu": true},
                                     "start": {"startCron": "0 0 * * 1"}, "end": {"endCron": "0 0 * * 3"},
                                     "cooldown": {"seconds": [172800]},
                                     "goal": {"goal": "EarnStars", "target": 9, "rewardBundleId": "10"}, "isChained": true}])",
                                monday + 1h);
        const int before = TaskPlayer::GetGold();
        TaskPlayer::LookAtMap();
        MicroEventSetting::ProgressFor(Goal::WinLevels, 1);
        Engine::Clock::Stop(monday + late);
        TaskPlayer::LookAtMap();
        EXPECT_EQ(TaskPlayer::GetGold(), before + 1);
        Engine::Clock::Stop(monday + 24h * 7 + 3h);
        for (int i = 0; i < 2; ++i) TaskPlayer::LookAtMap();
        EXPECT_TRUE(TaskPlayer::GetState(0).IsRunning());
        EXPECT_FALSE(TaskPlayer::GetState(1).IsRunning());
    }
}

TEST_F(MicroEventGoalsTest, OneDiscountOfEachKindIsActiveAndTheLowestPriceCounts) {
    const TaskPlayer player(R"([{"id": "a", "numericId": 1, "triggers": {"onMenu": true},
                                 "effects": [{"effect": "DiscountHint", "effectValue": 0.5}]},
                                {"id": "b", "numericId": 2, "triggers": {"onMenu": true},
                                 "effects": [{"effect": "DiscountHint", "effectValue": 0.3}]}])");
    Bundle hints, bombs;
    hints.goods = {{GoodType::PowerUpHint, 3}};
    bombs.goods = {{GoodType::PowerUpBomb, 3}};
    const Price price{.gold = 45, .discountedGold = 40};
    EXPECT_EQ(ActiveMicroEvents::GetPrice(hints, price), 45);
    for (int i = 0; i < 2; ++i) TaskPlayer::LookAtMap();
    EXPECT_NE(TaskPlayer::GetState(0).IsRunning(), TaskPlayer::GetState(1).IsRunning());
    EXPECT_EQ(ActiveMicroEvents::GetPrice(hints, price), 32);
    EXPECT_EQ(ActiveMicroEvents::GetPrice(hints, price, true), 32);
    EXPECT_EQ(ActiveMicroEvents::GetPrice(bombs, price), 45);
    EXPECT_EQ(ActiveMicroEvents::GetPrice(bombs, price, true), 40);
}

// Kills the game at random times. The player must then have the gold of each reached goal, or still be able to claim it.
TEST_F(MicroEventGoalsTest, AKillNeitherLosesNorDoublesAReward) {
    constexpr const char* tasks = R"([{"id": "a", "numericId": 1, "triggers": {"onMenu": true},
                                       "goal": {"goal": "WinLevels", "target": 2, "rewardBundleId": "10", "repeatCount": -1}},
                                      {"id": "b", "numericId": 2, "triggers": {"onMenu": true},
                                       "goal": {"goal": "EarnStars", "target": 3, "rewardBundleId": "100", "repeatCount": -1}}])";
    std::mt19937 random(3);
    for (int life = 0; life < 10; ++life) {
        EXPECT_EQ(RunInChildProcess([&] {
            const TaskPlayer player(tasks);
            int earned = 0;
            std::ifstream(folder / "diary.txt") >> earned;
            const auto note = [&] {
                GetPlayer().SaveNow();
                std::ofstream(folder / "diary.txt") << earned;
            };
            const auto getOwed = [](int index, int gold) {
                const MicroEventSetting& state = TaskPlayer::GetState(index);
                return state.IsRunning() && state.ReachedTarget() && !state.GetRewardClaimed() ? gold : 0;
            };
            const auto isRight = [&] { return TaskPlayer::GetGold() + getOwed(0, 10) + getOwed(1, 100) == earned; };
            if (life == 0) {
                GetPlayer().GetConsumables().SetGold(0);
                TaskPlayer::LookAtMap();
            }
            if (!isRight()) return 1;
            for (int level = 0; level < 4; ++level) {
                const int owed = getOwed(0, 10) + getOwed(1, 100);
                MicroEventSetting::ProgressFor(Goal::WinLevels, 1);
                MicroEventSetting::ProgressFor(Goal::EarnStars, static_cast<int>(random() % 4));
                earned += getOwed(0, 10) + getOwed(1, 100) - owed;
                note();
                TaskPlayer::LookAtMap(static_cast<int>(random() % 90));
                if (!isRight()) return 2;
            }
            if (earned == 0) return 3;
            return raise(SIGKILL);
        }), -SIGKILL) << "life " << life;
        random.discard(7);
    }
}

}  // namespace Corvex
