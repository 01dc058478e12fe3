#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/ads/network/AdTroubles.h"
#include "game/backend/BackendTroubles.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/content/ContentTroubles.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/events/Challenges.h"
#include "game/events/EventManager.h"
#include "game/lessons/overlay/FTUEOverlay.h"
#include "game/maps/LevelEntry.h"
#include "game/maps/LevelReturn.h"
#include "game/maps/MainScreenRewardView.h"
#include "game/maps/MapTest.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "services/Services.h"

namespace Corvex {

using Popup::PopupManager;

// Installs the services. The game uses its built-in cities, and no video offers another spin.
struct WithServices {
    WithServices() {
        ContentTroubles::Get().refused = 1;
        AdTroubles::Get().neverStarts = true;
        Services::Install();
    }
    ~WithServices() {
        ContentTroubles::Get() = {};
        AdTroubles::Get() = {};
    }
};
class WheelOnMapTest : WithServices, public MapTest {
protected:
    WheelOnMapTest() {
        StepUntil([] { return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived(); });
        Reach({0, 28});
        GetProgress().SetMaxEngagedLevel(29);
        LeaveOnlyTheWheel();
        DataFramework::Get<GameConfigBehaviour>()->documentsReplaced.Add(*DataFramework::Get<EventManager>(), &LeaveOnlyTheWheel);
        GetPlayer().GetSettings().SetPushPermissionLevelReached(true);
        OpenMap();
    }
    ~WheelOnMapTest() override {
        FTUEManager::GetInstance()->areTutorialsEnabled = false;
        std::erase(errors, "no catalog of content can be had");
    }

    static void LeaveOnlyTheWheel() {   // removes other events, which would open popups on the map
        GetConfiguration().microEvents.clear();
        GetConfiguration().offers.clear();
        std::erase_if(GetConfiguration().events, [](const Engine::Json& event) { return event.value("type", "") != "LuckyWheel"; });
        DataFramework::Get<EventManager>()->ParseEvents();
    }
    static bool IsOpen(std::string_view popup) {
        return PopupManager::GetInstance().GetCurrentPopupName() == popup && !PopupManager::IsAnimating();
    }

    LuckyWheelSetting& wheel = GetProgress().GetEvent<LuckyWheelSetting>();
};

TEST_F(WheelOnMapTest, LessonOpensTheWheelOnceThereAreEnoughStars) {
    Play::Tap("Right/Wheel");
    StepUntil([] { return IsOpen("PopupSpinWheelNeedStars"); });
    Step(0.5);
    TapPopup("Panel/CloseButton");
    StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });

    WaitForMap();
    wheel.SetStarsForSpinCollected(9);
    DataFramework::Get<Zuzivaz::Challenges>()->IncreaseSpinWheelStars(2);   // as if won in a level
    for (const char* other : {"PiggyBankFTUE", "SelfieFTUE"}) FTUEManager::GetInstance()->SaveAsPlayed(other, false);
    FTUEManager::GetInstance()->areTutorialsEnabled = true;
    map->GetComponent<LevelEntry>()->levelIndex = 27;
    map->GetComponent<LevelReturn>()->ApplyProgress({.newLevelUnlocked = true}, LeaveLevelType::Win);
    StepUntil([] { return FTUEManager::GetInstance()->IsRunningFTUE<SpinFTUE>(); }, 60);
    Step(2);
    Play::Tap("Right/Wheel");
    StepUntil([] { return IsOpen("PopupDailySpin"); });
    Step(1);
    TapPopup("Panel/Spin");
    Step(1.5);
    TapPopup("Panel/Stop");
    StepUntil([] { return IsOpen("PopupDailySpinGolden"); }, 60);
    Step(2);
    const FTUEOverlay& lesson = FTUEOverlay::GetInstance();
    const Engine::Rect bubble = lesson.GetPlace(lesson.GetPopup().GetObject());
    const Engine::Rect price = lesson.GetPlace(*Play::Find("PopupDailySpinGolden/Panel/Purchase"));
    EXPECT_TRUE(bubble.GetMax().y <= price.min.y || price.GetMax().y <= bubble.min.y) << "the speech bubble covers the price";
    for (int tap = 0; tap < 2; ++tap) {   // the first tap closes the lesson's last speech bubble, the second one does nothing
        TapPopup("Panel/Purchase");
        Step(0.25);
    }
    EXPECT_FALSE(PopupManager::GetInstance().GetShowSpinner()) << "the second tap buys a spin";
    StepUntil([] { return !FTUEManager::GetInstance()->IsRunning(); });
    EXPECT_TRUE(FTUEManager::GetInstance()->HasPlayedFTUE<SpinFTUE>());
    TapPopup("Panel/CloseButton");
    StepUntil([] { return IsOpen("PopupSpinWheelSkipGolden"); });
    Step(0.5);
    TapPopup("Panel/Leave");
    StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    EXPECT_TRUE(Play::IsShown("Right/Wheel")) << "the button stays until tomorrow";
}

TEST_F(WheelOnMapTest, WheelOpensAsSoonAsTheNetworkIsBack) {
    WaitForMap();
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    DataFramework::Get<NetworkReachabilityChecker>()->ForceCheck();
    Play::Tap("Right/Wheel");
    StepUntil([] { return IsOpen("PopupErrorCode"); });
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    TapPopup("Panel/CloseButton");
    StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    Step(0.5);
    Play::Tap("Right/Wheel");
    StepUntil([] { return IsOpen("PopupSpinWheelNeedStars"); });
}

TEST_F(WheelOnMapTest, NewFreeSpinFliesToTheWheel) {
    WaitForMap();
    wheel.SetStarsForSpinCollected(9);
    DataFramework::Get<Zuzivaz::Challenges>()->IncreaseSpinWheelStars(2);   // as if won in a level
    map->GetComponentInChildren<MainScreenRewardView>(true)->PlayMainScreenRewardsAnimation({}, {});
    StepUntil([this] { return !map->GetComponentsInChildren<MainScreenRewardItem>().empty(); });
    EXPECT_EQ(map->GetComponentInChildren<MainScreenRewardItem>()->GetComponentInChildren<Engine::Text>(true)->GetText(), "1");
}

// The normal wheel can't be used without the golden wheel.
TEST_F(WheelOnMapTest, WheelButtonIsHiddenWhileTheGoldenWheelIsMissing) {
    const auto both = GetConfiguration().events;
    const int golden = wheel.GetGoldenConfig()->numericId;
    for (const bool isThere : {false, true}) {
        GetConfiguration().events = both;
        if (!isThere)
            std::erase_if(GetConfiguration().events, [&](const auto& event) { return event.value("numericId", 0) == golden; });
        DataFramework::Get<EventManager>()->ParseEvents();
        DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded();
        Step(1);
        EXPECT_EQ(Play::IsShown("Right/Wheel"), isThere);
    }
}

TEST_F(WheelOnMapTest, WheelOpensAtOnceAfterAPause) {
    BackendTroubles::Get().delay = 3;
    for (const bool isThere : {false, true}) Engine::World::Get().SetFocus(isThere);
    Step(1.5);
    Play::Tap("Right/Wheel");
    StepUntil([] { return IsOpen("PopupSpinWheelNeedStars"); }, 1);   // before the backend answers
    BackendTroubles::Get() = {};
}

}  // namespace Corvex
