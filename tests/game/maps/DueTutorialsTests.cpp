#include <set>

#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "engine/ui/Button.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/EventManager.h"
#include "game/maps/DueTutorials.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelReturn.h"
#include "game/maps/MapTest.h"
#include "game/maps/MapVisits.h"
#include "game/maps/city/Landmark.h"
#include "game/maps/hud/InterfaceTicketUi.h"
#include "game/menu/MenuUI.h"
#include "game/play/souvenirs/CollectionContainer.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/MapTutorials.h"

namespace Corvex {

using Popup::PopupManager;

class DueTutorialsTest : public MapTest {
protected:
    DueTutorialsTest() {
        Reach({0, 30});
        GetPlayer().GetSettings().SetPushPermissionLevelReached(true);
        GetPlayer().GetConsumables().SetPiggyBankGold(100);
        GetConfiguration().events.clear();   // events would open other popups
        GetConfiguration().offers.clear();
        GetConfiguration().microEvents.clear();
        DataFramework::Get<EventManager>()->ParseEvents();
        OpenMap();
        tutorials.areTutorialsEnabled = true;
    }

    static bool IsNextLevelOpen() { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupPlay"; }
    void ComeBackFromLevel() {
        map->GetComponent<LevelEntry>()->levelIndex = 29;
        map->GetComponent<LevelReturn>()->ApplyProgress({.newLevelUnlocked = true}, LeaveLevelType::Win);
        StepUntil([this] { return tutorials.IsRunning() || IsNextLevelOpen(); }, 60);
    }
    void CloseNextLevel() {
        Step(1);
        tutorials.EndFTUE();   // the popup may have started another lesson
        TapPopup("Panel/CloseButton");
        StepUntil([this] { return !PopupManager::GetInstance().HasOpenPopup() && !map->IsLocked(); });
    }

    FTUEManager& tutorials = *FTUEManager::GetInstance();
};

// The player ignores each lesson and taps elsewhere.
TEST_F(DueTutorialsTest, EachDueLessonStartsOnceBeforeTheNextLevelOpens) {
    const auto showSides = [this](bool areShown) {
        for (const char* side : {"Controls/Left", "Controls/Right"}) map->GetObject().Find(side)->SetActive(areShown);
    };
    showSides(false);
    MapVisit visit{*map, MapOccasion::LevelReturn};
    EXPECT_TRUE(DueTutorials::GetDue(visit).empty()) << "the buttons for these lessons are hidden";
    ComeBackFromLevel();
    ASSERT_TRUE(IsNextLevelOpen()) << tutorials.GetCurrentFTUEName() << " points at a hidden button";
    CloseNextLevel();
    showSides(true);

    std::set<std::string> seen;
    for (ComeBackFromLevel(); !IsNextLevelOpen(); ComeBackFromLevel()) {
        const std::string lesson = tutorials.GetCurrentFTUEName();
        ASSERT_TRUE(seen.insert(lesson).second) << lesson;
        Step(2);
        TapOn(*map);
        Step(2);
        EXPECT_EQ(tutorials.GetCurrentFTUEName(), lesson);
        tutorials.EndFTUE();
        StepUntil([this] { return !map->IsLocked(); });
    }
    EXPECT_EQ(seen, (std::set<std::string>{"ChallengesFTUE", "PiggyBankFTUE"}));
}

// Another lesson can come first, and meanwhile the player may already bring the first landmark to life.
TEST_F(DueTutorialsTest, LandmarkLessonIsOnlyForPlayersWithoutLandmarks) {
    const auto countLessons = [this] { return DueTutorials::GetDue({*map, MapOccasion::LevelReturn}).size(); };
    const std::size_t before = countLessons();
    for (int level = 0; level < 30; ++level) GetProgress().GetLevel({0, level}).SetStarCount(3);
    EXPECT_EQ(countLessons(), before + 1);
    GetProgress().GetWorld(0).GetLandmarks()[0].SetClaimed(true);
    ASSERT_TRUE(map->GetLandmark(map->GetCurrentLandmarkIndex())->IsClaimable());   // the second one
    EXPECT_EQ(countLessons(), before);
}

TEST_F(DueTutorialsTest, PlayersWhoHaveChosenANameAreNotAskedForIt) {
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    const auto countLessons = [this] { return DueTutorials::GetDue({*map, MapOccasion::LevelReturn}).size(); };
    const std::size_t before = countLessons();
    GetPlayer().GetSettings().GetProfile().SetDisplayName("Lena");
    EXPECT_EQ(countLessons(), before - 1);
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
}

TEST_F(DueTutorialsTest, TapsElsewhereDontCloseTheSettingsMenuDuringTheProfileLesson) {
    ASSERT_TRUE(tutorials.TryStartFTUE<ProfileFTUE>(Attention::TakeFromOthers(), [this](ProfileFTUE& tutorial) {
        const auto& settings = map->GetMenuUi()->GetSettings();
        tutorial.settingsButton = settings->GetComponent<Engine::Toggle>();
        tutorial.infoButton = settings->GetOptionButton(OptionType::Info)->GetButton();
    }));
    Step(2);
    TapOn(*map->GetMenuUi()->GetSettings());
    Step(2);
    TapOn(*map);
    Step(2);
    TapOn(*map->GetMenuUi()->GetSettings()->GetOptionButton(OptionType::Info));
    StepUntil([] { return PopupManager::GetInstance().GetCurrentPopupName() == "PopupSettings"; });
    EXPECT_TRUE(tutorials.IsRunningFTUE<ProfileFTUE>());
    EXPECT_FALSE(map->GetMenuUi()->GetSettings()->IsOpen()) << "the menu closes behind the popup";
}

// The lesson's last text asks the player to tap anywhere, and there is a price below it.
TEST_F(DueTutorialsTest, TapsThatHurryTheLessonAboutTicketsBuyNoSouvenirs) {
    LoseSouvenir(5);
    GetPlayer().GetConsumables().SetGold(1000);
    const auto ticket = InterfaceTicketUi::GetInstance()->GetButton();
    ASSERT_TRUE(tutorials.TryStartFTUE<ClosedBarrierReachedFTUE>(
        Attention::TakeFromOthers(), [&](ClosedBarrierReachedFTUE& tutorial) { tutorial.button = ticket; }));
    Step(2);
    TapOn(*map);
    Step(2);
    TapOn(*ticket);
    Step(2);
    const auto souvenirs = Engine::World::Get().FindComponent<CollectionContainer>();
    const auto buy = [&] { Play::Tap(souvenirs->GetObject().Find("Buy")->GetTransform()); };
    for (int i = 0; i < 4; ++i, Step(0.2)) buy();
    EXPECT_FALSE(tutorials.IsRunning());
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 1000);
    Step(1);
    buy();
    EXPECT_LT(GetPlayer().GetConsumables().GetGold(), 1000);
}

}  // namespace Corvex
