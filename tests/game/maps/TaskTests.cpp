#include "engine/scene/World.h"
#include "engine/text/Text.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/Challenges.h"
#include "game/events/TriggerManager.h"
#include "game/events/microevents/PopupMicroEvent.h"
#include "game/events/microevents/WatermarkUI.h"
#include "game/events/tasks/ChallengeItem.h"
#include "game/events/tasks/InterfaceChallengeButton.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelReturn.h"
#include "game/maps/MapTest.h"
#include "game/maps/city/LevelButton.h"
#include "game/maps/hud/InterfaceQuickStartButton.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageEvents.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GoodsFlight.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/widgets/progress/ProgressBar.h"

namespace Corvex {

// Completes the first task of the day.
static std::shared_ptr<Zuzivaz::Challenge> CompleteTask() {
    const auto tasks = DataFramework::Get<Zuzivaz::Challenges>();
    const auto first = tasks->dailyChallenges.front();
    tasks->IncreaseProgress(first->GetType(), first->GetGoalAmount());
    tasks->ApplyDailyChallengeProgress();
    return first;
}

TEST_F(MapTest, CompletedTaskCanBeClaimedInTheTaskList) {
    Reach({0, 20});
    OpenMap();
    const auto first = CompleteTask();
    const int gold = GetPlayer().GetConsumables().GetGold();
    TapOn(*map->GetComponentInChildren<InterfaceChallengeButton>());
    Step(1);
    const auto rows = Popup::PopupManager::GetInstance().GetCurrentPopup()->GetComponentsInChildren<Zuzivaz::ChallengeItem>();
    for (const auto& task : DataFramework::Get<Zuzivaz::Challenges>()->dailyChallenges) {
        const Engine::SceneObject& row = rows.at(task->GetDifficulty())->GetObject();
        EXPECT_EQ(row.Find("Bar/Count")->GetComponent<Engine::Text>()->GetText(),
                  fmt::format("{} / {}", task->GetCollected(), task->GetGoalAmount()));
        EXPECT_EQ(row.Find("Claim")->IsActive(), task == first);
    }
    TapPopup("Panel/List/ChallengeItem/Claim");
    StepUntil([&] { return first->GetClaimed(); }, 2);
    EXPECT_GT(GetPlayer().GetConsumables().GetGold(), gold);
}

TEST_F(MapTest, ClaimedTaskLeavesTheEventsPageBehindItsGift) {
    Reach({0, 20});
    OpenMap();
    CompleteTask();
    BottomUi::GetInstance()->SelectElement(BottomUi::GetInstance()->GetIndex<PageEvents>());
    Step(1);
    const auto countTasks = [] { return Engine::World::Get().FindComponents<Zuzivaz::ChallengeItem>().size(); };
    Play::Tap("Tasks/List/ChallengeItem/Claim");
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "GiftEffect"; });
    EXPECT_EQ(countTasks(), 3u);
    Step(2);
    EXPECT_EQ(countTasks(), 2u);
}

// Players at the festival already have all souvenirs.
TEST_F(MapTest, TaskForSouvenirsAsksForLevelsAtTheFestival) {
    const auto describeTask = [] {
        const auto& tasks = GetConfiguration().microEvents;
        const auto task = std::make_shared<const MicroEvent>(*std::ranges::find(tasks, "journey2", &MicroEvent::id));
        Zuzivaz::MicroEventPopupData data;
        data.config = task;
        data.setting = &GetPlayer().GetSettings().GetMicroEvents()[*task];
        data.setting->MakeAvailable();
        auto& popup = Popup::PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupMicroEvent>(Popup::OpenFlags::None, data);
        Step(1);
        return popup.GetObject().Find("Panel/Message")->GetComponent<Engine::Text>()->GetText();
    };
    Reach({0, 50});
    OpenMap();
    EXPECT_EQ(describeTask(), Translate("task_journey_souvenirs"));
    Reach({WorldLevelIndex::endOfContentWorld, 0});
    EXPECT_EQ(describeTask(), Translate("challenge_wins", 12));
}

// Old levels don't count for the tasks, but they mustn't keep the player from going on with a task on the map.
TEST_F(MapTest, GoldSpentOnTheMapCountsForATaskAfterAnOldLevel) {
    Reach({0, 25});
    TakeDailyGift();
    OpenMap();
    const auto task = DataFramework::Get<Zuzivaz::Challenges>()->dailyChallenges.front();
    task->Init(Zuzivaz::ChallengeType::UseGold, 70);
    const auto spendGold = [&] {
        const int before = task->GetCollected();
        GetPlayer().GetConsumables().SetGold(GetPlayer().GetConsumables().GetGold() - 10);
        return task->GetCollected() - before;
    };
    GetPlayer().GetConsumables().SetGold(1000);
    map->GetComponent<LevelEntry>()->ShowPlayPopup(map->GetButton(4)->GetData(), /*context=*/nullptr, /*force=*/false);
    StepUntil([] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; });
    Step(1);
    EXPECT_EQ(spendGold(), 0);
    TapPopup("Panel/CloseButton");
    WaitForMap();
    EXPECT_EQ(spendGold(), 10) << "after a look at the level";
    TapLevel(4);
    EXPECT_EQ(spendGold(), 0);
    WinLevel();
    EXPECT_EQ(spendGold(), 10) << "after the level";
}

class FirefliesTest : public MapTest {
protected:
    FirefliesTest() {
        Reach({0, 40});
        OpenMap();
        setting.MakeAvailable();
        setting.Activate(fireflies, Placements::DebugMenu, "");
        widget = map->GetComponentInChildren<WatermarkUI>();
        widget->UpdateContent();
        setting.ProgressFor(fireflies, 12);
        Step(1);
    }
    void TapAndAwait(const char* part, const std::string& popup) {
        TapOn(widget->GetObject().Find(part)->GetTransform());
        StepUntil([&] { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == popup; });
    }
    int GetShown() const { return widget->GetComponentInChildren<Zuzivaz::ProgressBarWithText>()->currentValue; }

    const MicroEvent& fireflies = *std::ranges::find(GetConfiguration().microEvents, "fireflies", &MicroEvent::id);
    MicroEventSetting& setting = GetPlayer().GetSettings().GetMicroEvents()[fireflies];
    Engine::Handle<WatermarkUI> widget;
};

TEST_F(FirefliesTest, PrizeOfTheFirefliesHasAPreview) { TapAndAwait("Look/Prize", "PopupMicroEventPreview"); }

TEST_F(FirefliesTest, MapShowsTheProgressThatThePopupHasShown) {
    TapAndAwait("Look", "PopupMicroEvent");
    Step(3);
    Popup::PopupManager::GetInstance().ClosePopup();
    Step(3);
    EXPECT_EQ(GetShown(), 12);
}

// The next round begins with a progress of 0 as soon as the prize is granted.
TEST_F(FirefliesTest, ProgressBarFillsUpFromItsLastSeenValue) {
    setting.ProgressFor(fireflies, setting.GetRemainingProgressToTarget());
    setting.GetLastSeenProgress().SetValue(52);
    auto& popups = Popup::PopupManager::GetInstance();
    auto& tasks = DataFramework::Get<TriggerManager>()->GetMicroEventsManager();
    CommandLibrary::Commands::RunOn(tasks.ShowPossibleCompleteGoals(), popups);
    int minShown = setting.GetTarget();
    StepUntil([&] {
        minShown = std::min(minShown, GetShown());
        return popups.GetCurrentPopupName() == "GiftEffect";
    });
    EXPECT_GE(minShown, 52);
}

// The popup would cover the counter.
TEST_F(FirefliesTest, NextLevelIsOfferedWhenThePrizeHasBeenCounted) {
    setting.ProgressFor(fireflies, setting.GetRemainingProgressToTarget());
    map->GetComponent<LevelEntry>()->levelIndex = 39;
    map->GetComponent<LevelReturn>()->ApplyProgress({.newLevelUnlocked = true}, LeaveLevelType::Win);
    const auto isOpen = [](const char* popup) { return Popup::PopupManager::GetInstance().GetCurrentPopupName() == popup; };
    StepUntil([&] { return isOpen("GiftEffect"); });
    while (isOpen("GiftEffect") && !HasFailure()) TapPopup("CloseButton");
    bool isCounting = false, hasLargeButton = false;   // until the popup opens
    StepUntil([&] {
        if (isOpen("PopupPlay")) return true;
        isCounting = GoodsFlight::IsWatched();
        hasLargeButton = map->GetQuickStartButton()->IsShown();
        return false;
    });
    EXPECT_FALSE(isCounting);
    EXPECT_FALSE(hasLargeButton);
}

}  // namespace Corvex
