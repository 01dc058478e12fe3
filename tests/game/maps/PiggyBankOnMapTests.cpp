#include "engine/core/Clock.h"
#include "engine/input/Input.h"
#include "engine/platform/Platform.h"
#include "engine/scene/World.h"
#include "game/analytics/hub/ScreenObserver.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/ContentTroubles.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/events/EventManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/maps/MainScreenRewardView.h"
#include "game/maps/MapTest.h"
#include "game/popups/framework/AutoPopupLogic.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/PiggySaleSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/piggybank/PiggyBankButton.h"
#include "game/store/piggybank/PiggyBankManager.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/StoreTroubles.h"
#include "game/tutorials/FTUEManager.h"
#include "game/widgets/input/FastForward.h"
#include "services/Services.h"

namespace Corvex {

using Popup::PopupManager;
using namespace std::chrono_literals;

// Installs the store and the services it needs. The content server is down, so the game uses its built-in cities.
struct WithShop {
    WithShop() {
        ContentTroubles::Get().refused = 1;
        Services::Install();
        StoreTroubles::Get().answerAfter = 0.1;
    }
    ~WithShop() {
        ContentTroubles::Get() = {};
        StoreTroubles::Get() = {};
    }
};

class PiggyBankOnMapTest : WithShop, public MapTest {
protected:
    PiggyBankOnMapTest() {
        Reach({0, 14});
        GetConfiguration().events.clear();   // events would open other popups
        DataFramework::Get<EventManager>()->ParseEvents();
        StepUntil([] { return IAPHandler::IsInitialized() && DataFramework::Get<AWSCognitoLambda>()->HasSeenServer(); });
        GetPlayer().GetSettings().UpdatePayerState(1, "", "");   // paying players see no ads
    }
    ~PiggyBankOnMapTest() override { errors.clear(); }   // ignores errors about missing pictures

    void Open(std::string_view popup) {
        const auto isOpen = [=] {
            return PopupManager::GetInstance().GetCurrentPopupName() == popup && !PopupManager::IsAnimating();
        };
        const auto isReached = [=] {   // closes popups until the expected one is on top
            if (isOpen() || PopupManager::GetInstance().IsClear() || PopupManager::IsAnimating()) return isOpen();
            Engine::Input::PressBack();
            return false;
        };
        ASSERT_TRUE(Play::Happens(isReached)) << popup << " is not " << PopupManager::GetInstance().GetStackedPopupNames();
        Step(0.5);
    }
    Engine::Handle<PiggyBankButton> FindPig() const { return map->GetComponentInChildren<PiggyBankButton>(); }
    std::string GetCount() const {
        return FindPig()->GetObject().Find("Look/Icon/Bar/Gold")->GetComponent<Engine::Text>()->GetText();
    }
    static const UserInterface::PiggyBank& GetRules() { return GetConfiguration().ui.piggyBank; }
    static int GetSaved() { return GetPlayer().GetConsumables().GetPiggyBankGold(); }
    static void LoseNetwork() {
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
        DataFramework::Get<NetworkReachabilityChecker>()->ForceCheck();
    }
};

TEST_F(PiggyBankOnMapTest, WonLevelsFillThePiggyBankUntilItIsBroken) {
    OpenMap();
    EXPECT_FALSE(FindPig()) << "the player has no piggy bank yet";
    TapLevel(14);
    WinLevel();
    ASSERT_TRUE(FindPig());
    EXPECT_EQ(GetCount(), fmt::format("{:03}", GetSaved()));
    FTUEManager::GetInstance()->SaveAsPlayed("PiggyBankFTUE", false);
    TapOn(*FindPig());
    Open("PopupPiggyBankOverviewInProgress");
    TapPopup("Panel/Break");
    EXPECT_TRUE(PopupManager::GetInstance().IsShowingToast()) << "a message says that there is too little gold";
    Step(1);
    TapPopup("Panel/CloseButton");
    StepUntil([] { return !PopupManager::GetInstance().HasOpenPopup(); });
    Step(1);

    GetPlayer().GetConsumables().SetPiggyBankGold(GetRules().minGoldPurchase - 10);   // as if many levels later
    TapLevel(15);
    WinLevel();
    EXPECT_EQ(GetCount(), fmt::format("{:03}", GetSaved()));
    const int saved = GetSaved(), gold = GetPlayer().GetConsumables().GetGold();
    EXPECT_GT(saved, GetRules().minGoldPurchase);
    TapOn(*FindPig());
    Open("PopupPiggyBankOverviewInProgress");
    TapPopup("Panel/Break");
    Open("GiftEffect");
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + saved);
    EXPECT_EQ(GetSaved(), 0);
    EXPECT_EQ(GetCount(), "000");
    Step(6);   // waits until the popup can be closed
    Engine::Input::Tap({375, 667});
    Step(2);
    EXPECT_EQ(PopupManager::GetInstance().GetStackedPopupNames(), "");
    EXPECT_TRUE(FindPig());
    GetPlayer().GetProgress().SetPlayedFTUEs({});   // as if another device's game was loaded
    EXPECT_FALSE(FindPig());
}

TEST_F(PiggyBankOnMapTest, NewPiggyBankGrowsBeyondItsSizeAndBack) {
    OpenMap();
    const auto pig = map->GetComponentInChildren<PiggyBankButton>(true);
    CommandLibrary::Commands::RunOn(pig->UpdateProgress(60), *map);
    const auto getSize = [&] { return pig->GetTransform().GetLocalScale().x; };
    float largestSize = 0, largestFall = 0;
    for (double time = 0; time < 1.5; time += Play::frame) {
        const float before = getSize();
        Step();
        largestSize = std::max(largestSize, getSize());
        largestFall = std::max(largestFall, before - getSize());
    }
    EXPECT_NEAR(largestSize, 1.25, 0.02);
    EXPECT_LT(largestFall, 0.1) << "the column of buttons scales the button, too";
    EXPECT_EQ(getSize(), 1);
}

// After a level, the number rises coin by coin, or at once if the player taps.
TEST_F(PiggyBankOnMapTest, PiggyBankNeverShowsMoreGoldThanItHas) {
    GetPlayer().GetConsumables().SetPiggyBankGold(400);
    OpenMap();
    const CommandLibrary::Token fastForward = FastForward::Offer([] { return true; });
    for (const bool isFastForwarding : {false, true}) {
        const int before = GetSaved(), after = before + 58;
        DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("ZuzivazScene");
        GetPlayer().GetConsumables().SetPiggyBankGold(after);
        DataFramework::Get<ScreenObserver>()->SetCurrentSceneName("MenuScene");
        std::vector<int> shown = {before};
        bool isOver = false;
        map->GetComponentInChildren<MainScreenRewardView>(true)->PlayMainScreenRewardsAnimation(
            {.piggyBankCoinsOld = before, .piggyBankCoinsNew = after}, [&] { isOver = true; });
        StepUntil([&] {
            const int gold = std::stoi(GetCount());
            if (gold != shown.back()) shown.push_back(gold);
            if (isFastForwarding && shown.size() == 10) Engine::Input::Tap({375, 667});
            return isOver;
        });
        EXPECT_TRUE(std::ranges::is_sorted(shown)) << testing::PrintToString(shown);
        EXPECT_EQ(shown.back(), after);
    }
}

TEST_F(PiggyBankOnMapTest, ShakingThePiggyBankForAVideoEmptiesIt) {
    GetPlayer().GetConsumables().SetPiggyBankGold(GetRules().maxGoldPurchase);
    OpenMap();
    const int gold = GetPlayer().GetConsumables().GetGold();
    TapOn(*FindPig());
    Open("PopupPiggyBankOverviewFull");
    StepUntil([] { return Play::IsShown("PopupPiggyBankOverviewFull/Panel/Ways/Shake"); });
    Step(0.5);
    TapPopup("Panel/Ways/Shake/Button");
    StepUntil([] { return Play::IsShown("AdScreen"); });
    Step(15.5);
    Play::Tap("AdScreen/Close");
    Open("GiftEffect");
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + GetRules().coinsShakeReward);
    EXPECT_EQ(GetSaved(), 0);
}

TEST_F(PiggyBankOnMapTest, PiggyBankOpensWithoutANetwork) {
    GetPlayer().GetConsumables().SetPiggyBankGold(GetRules().maxGoldPurchase);
    OpenMap();
    LoseNetwork();
    for (const bool isThere : {false, true}) Engine::World::Get().SetFocus(isThere);
    Step(1.5);
    TapOn(*FindPig());
    Step(0.5);
    EXPECT_EQ(PopupManager::GetInstance().GetCurrentPopupName(), "PopupPiggyBankOverviewFull");
}

// The piggy bank is on sale on Wednesdays. All other popups that ask for something have a lower priority.
TEST_F(PiggyBankOnMapTest, FullPiggyBankIsTheOnlyAutomaticPopup) {
    Reach({0, 59});
    GetProgress().SetMaxEngagedLevel(60);
    FTUEManager::GetInstance()->SaveAsPlayed("PiggyBankFTUE", false);
    GetPlayer().GetConsumables().SetPiggyBankGold(GetRules().maxGoldPurchase);
    const auto due = DataFramework::Get<AutoPopupLogic>()->GetAutoPopups(AutoPopupLogic::AutoPopupStartCondition::AfterWin);
    ASSERT_EQ(due.size(), 1u);
    EXPECT_EQ(due[0].name, "PiggyBankOverviewFull");

    Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2024) / 3 / 20) + 12h);
    OpenMap();   // the daily gifts open first
    const int gold = GetPlayer().GetConsumables().GetGold();
    CommandLibrary::Commands::RunOn(DataFramework::Get<PiggyBankManager>()->ShowPiggyBankSale(), *map);
    Open("PopupPiggyBankSale");
    TapPopup("Panel/Open");
    Open("PopupPiggyBankOverviewFull");
    LoseNetwork();   // the sale mustn't end when the network is lost for a moment
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    TapPopup("Panel/Ways/Break/Button");
    Open("GiftEffectPiggyBank");
    const int percentage = 100 + GetProgress().GetEvent<PiggySaleSetting>().GetCurrentConfig()->GetCurrentSalePercentage();
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), gold + GetRules().maxGoldPurchase * percentage / 100);
}

}  // namespace Corvex
