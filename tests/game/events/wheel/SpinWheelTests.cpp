#include "game/events/wheel/SpinWheel.h"

#include "engine/ui/Button.h"
#include "game/ads/PartnersTest.h"
#include "game/analytics/AnalyticsSpy.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/EventManager.h"
#include "game/events/wheel/SpinWheelEnterButton.h"
#include "game/events/wheel/SpinWheelView.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/StoreTroubles.h"
#include "game/widgets/ScreenTest.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsSpy;
using Popup::PopupManager;
using Wheel = LuckyWheelSetting::Wheel;

// Plays the lucky wheel by taps.
class SpinWheelTest : public PartnersTest {
protected:
    SpinWheelTest() {
        StoreTroubles::Get() = {.answerAfter = 0.1};
        Start();
        StepUntil([] {
            return GetPlayer().IsInitialized() && IAPHandler::IsInitialized() &&
                   DataFramework::Get<AWSCognitoLambda>()->HasSeenServer();
        });
        GetPlayer().GetProgress().SetMaxEngagedLevel(30);
        GetPlayer().GetProgress().SetMaxLevel(29);
        EXPECT_TRUE(StepUntil([] { return GetWheel().IsActive() && GetWheel().GetNextDailySpinAt() > 0; }));
        Pass(1);
    }
    ~SpinWheelTest() override {
        StoreTroubles::Get() = {};
        Engine::World::Reset();   // the game must end before `spy` is destroyed
    }

    static LuckyWheelSetting& GetWheel() { return GetPlayer().GetProgress().GetEvent<LuckyWheelSetting>(); }
    static std::string GetPopup() { return PopupManager::GetInstance().GetCurrentPopupName(); }
    static void WaitFor(const std::string& popup, double atMost = 30) {
        ASSERT_TRUE(StepUntil([&] { return GetPopup() == popup && !PopupManager::IsAnimating(); }, atMost))
            << GetPopup() << " in place of " << popup;
        Pass(0.5);
    }
    // Finds a day on which the free spin can be repeated, or can't be repeated if `canRespin` is false. Returns the draw of that
    // day.
    static SpinDraw FindDay(bool canRespin) {
        for (;;) {
            GetWheel().ResetDailySpin();
            const SpinDraw draw(*GetWheel().GetCurrentConfig(), GetWheel().GetSeed(Wheel::Normal));
            if ((draw.respinIndex >= 0) == canRespin) return draw;
        }
    }
    static void Turn(const std::string& popup) {
        Tap(popup + "/Panel/Spin");
        Pass(1.5);
        Tap(popup + "/Panel/Stop");
    }
    static std::map<GoodType, int> GetGoods() {
        std::map<GoodType, int> goods;
        for (const GoodType type :
             {GoodType::Gold, GoodType::PowerUpUndo, GoodType::PowerUpHint, GoodType::PowerUpShuffle, GoodType::PowerUpBomb,
              GoodType::BoostHighlight, GoodType::BoostBombs, GoodType::BoostBunny}) {
            goods[type] = GetPlayer().GetConsumables().GetGoodSetting(type)->GetValue();
        }
        goods[GoodType::UnlimitedHeart] =
            static_cast<int>(std::max(0.0, GetPlayer().GetConsumables().GetUnlimitedHeartsSecondsLeft()) / 60 + 0.9);
        return goods;
    }
    static std::map<GoodType, int> With(std::map<GoodType, int> goods, const std::string& bundleId, float factor = 1) {
        const auto bundle = GetConfiguration().GetBundleById(bundleId);
        for (const auto& [type, amount] : bundle->goods) goods[type] += static_cast<int>(factor * static_cast<float>(amount));
        return goods;
    }
    static void OpenGolden() {
        FindDay(false);
        SpinWheel::GrantFreePrize(*GetConfiguration().GetBundleById("spinGold1"));
        GetWheel().SetStarsForSpinCollected(10);
        SpinWheel::TryToOpen(false);
        WaitFor("PopupDailySpinGolden");
    }
    static std::string GetGoldenPrize() {
        return SpinDraw(*GetWheel().GetGoldenConfig(), GetWheel().GetSeed(Wheel::Golden)).GetWinReward().bundleId;
    }
    static float GetFactor() {
        return SpinDraw(*GetWheel().GetGoldenConfig(), GetWheel().GetSeed(Wheel::Multiplier)).GetWinReward().multiplier;
    }

    std::unique_ptr<AnalyticsSpy> spy;
};

TEST_F(SpinWheelTest, StarsOpenTheWheelAndAVideoGivesASecondSpin) {
    const SpinDraw draw = FindDay(true);
    SpinWheel::TryToOpen(false);
    WaitFor("PopupSpinWheelNeedStars");
    Tap("PopupSpinWheelNeedStars/Panel/CloseButton");
    ASSERT_TRUE(StepUntil([] { return PopupManager::GetInstance().IsClear(); }));

    GetWheel().SetStarsForSpinCollected(10);
    const auto before = GetGoods();
    SpinWheel::TryToOpen(false);
    WaitFor("PopupDailySpin");
    Turn("PopupDailySpin");
    EXPECT_EQ(GetGoods(), before);
    WaitFor("PopupSpinWheelRespin");
    Tap("PopupSpinWheelRespin/Panel/Play");
    ASSERT_TRUE(StepUntil([] { return IsShown("AdScreen"); }));
    Pass(40);
    Tap("AdScreen/Close");
    WaitFor("PopupDailySpin");
    Turn("PopupDailySpin");
    WaitFor("PopupSpinWheelRewardsAnimation");
    EXPECT_TRUE(GetWheel().GetClaimedNormalSpin());
    EXPECT_EQ(GetGoods(), With(before, draw.wedges[draw.respinIndex]->bundleId));
    WaitFor("PopupDailySpinGolden");
}

TEST_F(SpinWheelTest, MapCountsASpinAsNewOnlyIfItWasJustEarned) {
    for (const int starsBefore : {0, 10}) {
        GetWheel().ResetDailySpin();
        GetWheel().SetStarsForSpinCollected(starsBefore);
        const auto button = Engine::SceneObject::Instantiate("SpinWheelEnterButton").GetComponent<SpinWheelEnterButton>();
        GetWheel().SetStarsForSpinCollected(10);
        EXPECT_EQ(button->TakeNewRewardCount({}), starsBefore == 0);
    }
}

TEST_F(SpinWheelTest, FirstPrizeIsKeptIfTheVideoFails) {
    const SpinDraw draw = FindDay(true);
    GetWheel().SetStarsForSpinCollected(10);
    const auto before = GetGoods();
    SpinWheel::TryToOpen(false);
    WaitFor("PopupDailySpin");
    Turn("PopupDailySpin");
    WaitFor("PopupSpinWheelRespin");
    AdTroubles::Get().failsToShow = true;
    Tap("PopupSpinWheelRespin/Panel/Play");
    WaitFor("PopupSpinWheelRewardsAnimation", 60);
    EXPECT_TRUE(PopupManager::GetInstance().IsShowingToast()) << "nothing says why there is no second spin";
    EXPECT_EQ(GetGoods(), With(before, draw.GetWinReward().bundleId));
}

TEST_F(SpinWheelTest, GoldenWheelDoesntOpenIfItWasRemoved) {
    FindDay(false);
    GetWheel().SetStarsForSpinCollected(10);
    SpinWheel::TryToOpen(false);
    WaitFor("PopupDailySpin");
    std::erase_if(GetConfiguration().events, [](const Engine::Json& event) { return event.value("id", "") == "goldenSpin"; });
    DataFramework::Get<EventManager>()->ParseEvents();
    Turn("PopupDailySpin");
    WaitFor("PopupSpinWheelRewardsAnimation");
    EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().IsClear(); }));
    EXPECT_FALSE(SpinWheel::Open(true));
}

// The price of the golden wheel appears where the player has tapped to start, to stop and to speed up the free wheel. Children go
// on for seconds.
TEST_F(SpinWheelTest, TapsThatSpeedUpTheFreeWheelBuyNoGoldenSpin) {
    FindDay(false);
    GetWheel().SetStarsForSpinCollected(10);
    SpinWheel::TryToOpen(false);
    WaitFor("PopupDailySpin");
    const Engine::Vector2 place = Play::FindTouchPoint(Play::Find("PopupDailySpin/Panel/Spin")->GetTransform()).value();
    const auto tap = [place] {
        Engine::Input::Tap(place);
        Pass(0.3);
    };
    ASSERT_TRUE(StepUntil([&] {
        tap();
        return GetPopup() == "PopupDailySpinGolden";
    }));
    for (int i = 0; i < 12; ++i) tap();
    EXPECT_TRUE(IsShown("PopupDailySpinGolden/Panel/Purchase"));
    Pass(0.5);
    tap();   // this tap is meant to buy a spin
    EXPECT_TRUE(GetWheel().GetPurchasedGoldenSpin());
}

TEST_F(SpinWheelTest, BackButtonLeavesTheGoldenWheel) {
    OpenGolden();
    Engine::Input::PressBack();
    WaitFor("PopupSpinWheelSkipGolden");
    Pass(1);
    Engine::Input::PressBack();
    EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().IsClear(); }));
}

TEST_F(SpinWheelTest, GoldenSpinIsPaidAndItsPrizeIsMultiplied) {
    OpenGolden();
    Tap("PopupDailySpinGolden/Panel/CloseButton");
    WaitFor("PopupSpinWheelSkipGolden");
    EXPECT_FALSE(IsShown("PopupDailySpinGolden/Panel/Purchase"));   // there is no price behind the question
    Tap("PopupSpinWheelSkipGolden/Panel/Stay");
    WaitFor("PopupDailySpinGolden");

    const auto expected = With(GetGoods(), GetGoldenPrize(), GetFactor());
    spy = std::make_unique<AnalyticsSpy>(*DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>());
    Tap("PopupDailySpinGolden/Panel/Purchase");
    ASSERT_TRUE(StepUntil([] { return IsShown("PopupDailySpinGolden/Panel/Stop"); }));
    EXPECT_FALSE(IsShown("PopupDailySpinGolden/Panel/Spin"));   // the wheel has started by itself
    EXPECT_TRUE(GetWheel().GetPurchasedGoldenSpin());
    Pass(1.5);
    Tap("PopupDailySpinGolden/Panel/Stop");
    WaitFor("PopupSpinWheelRewardsAnimation");
    EXPECT_EQ(GetGoods(), expected);
    EXPECT_FALSE(GetWheel().GetPurchasedGoldenSpin());
    std::string steps;
    for (const auto& report : spy->Get("CorvexEventProgression")) {
        const std::string step = report->GetDataDict()["eventProgression.reason"].ToText();
        if (step.find("SpinScreen") != step.npos) steps += step.substr(std::strlen("SpinWheel")) + " ";
    }
    EXPECT_TRUE(steps.ends_with("GoldenSpinScreenActiveView GoldenSpinScreenSpin FreeSpinScreenSpin "
                                "GoldenSpinScreenStop FreeSpinScreenStop ")) << steps;
    EXPECT_TRUE(StepUntil([] { return PopupManager::GetInstance().IsClear(); }));
    EXPECT_EQ(GetWheel().GetSpinAvailableState(), LuckyWheelSetting::SpinState::ClaimedToday);
}

TEST_F(SpinWheelTest, VideoGivesASecondGoldenSpinIfConfigured) {
    for (Engine::Json& event : GetConfiguration().events) {
        if (event.value("id", "") == "goldenSpin") event["respinEnable"] = true;
    }
    DataFramework::Get<EventManager>()->ParseEvents();
    SpinDraw draw, inner;
    // Look for a day on which the player wins gold, and only the outer wheel may spin again.
    do {
        FindDay(false);
        draw = SpinDraw(*GetWheel().GetGoldenConfig(), GetWheel().GetSeed(Wheel::Golden));
        inner = SpinDraw(*GetWheel().GetGoldenConfig(), GetWheel().GetSeed(Wheel::Multiplier));
    } while (draw.GetPrize()[GoodType::Gold] == 0 || draw.respinIndex < 0 || inner.respinIndex >= 0);
    auto ticket = GetConfiguration().GetBundleById("goldenSpin");
    GetPlayer().GetConsumables().UpdateVirtualGoods({}, &*ticket);
    SpinWheel::TryToOpen(false);
    WaitFor("PopupDailySpinGolden");
    const auto expected = With(GetGoods(), draw.wedges[draw.respinIndex]->bundleId, GetFactor());
    Turn("PopupDailySpinGolden");
    WaitFor("PopupSpinWheelRespin");
    const auto offered = Play::Find("PopupSpinWheelRespin/Panel/Prize/Amount/Number")->GetComponent<Engine::Text>();
    EXPECT_EQ(offered->GetText(), fmt::to_string(static_cast<int>(GetFactor() * draw.GetPrize()[GoodType::Gold])));
    Tap("PopupSpinWheelRespin/Panel/Play");
    ASSERT_TRUE(StepUntil([] { return IsShown("AdScreen"); }));
    Pass(40);
    Tap("AdScreen/Close");
    WaitFor("PopupDailySpinGolden");
    Turn("PopupDailySpinGolden");
    WaitFor("PopupSpinWheelRewardsAnimation");
    EXPECT_EQ(GetGoods(), expected);
}

// The player tries twice to buy the golden spin. The store refuses the first purchase, and doesn't answer the second one in time.
// The spin arrives later, and the player uses it on another day.
TEST_F(SpinWheelTest, LateGoldenSpinIsKeptUntilItIsUsed) {
    OpenGolden();
    const StoreTroubles troubles[] = {{.answerAfter = 0, .refusal = PurchaseFailureReason::UserCancelled}, {.isReportLost = true}};
    for (const StoreTroubles& trouble : troubles) {
        StoreTroubles::Get() = trouble;
        Tap("PopupDailySpinGolden/Panel/Purchase");
        Pass(32);
        EXPECT_FALSE(PopupManager::GetInstance().GetShowSpinner());
        if (GetPopup() != "PopupDailySpinGolden") PopupManager::GetInstance().ClosePopup();
        WaitFor("PopupDailySpinGolden");
        EXPECT_FALSE(GetWheel().GetPurchasedGoldenSpin());
    }
    auto ticket = GetConfiguration().GetBundleById("goldenSpin");   // the second purchase arrives
    GetPlayer().GetConsumables().UpdateVirtualGoods({}, &*ticket);
    Pass(0.5);
    EXPECT_TRUE(IsShown("PopupDailySpinGolden/Panel/Spin"));
    EXPECT_FALSE(IsShown("PopupDailySpinGolden/Panel/CloseButton"));

    PopupManager::GetInstance().ClearAllStack();   // the player closes the game instead of spinning
    ASSERT_TRUE(StepUntil([] { return PopupManager::GetInstance().IsClear(); }));
    Engine::Clock::Stop(Engine::Clock::GetUtc() + std::chrono::hours(48));
    Pass(1);
    SpinWheel::TryToOpen(false);
    WaitFor("PopupDailySpinGolden");
    const auto expected = With(GetGoods(), GetGoldenPrize(), GetFactor());
    Turn("PopupDailySpinGolden");
    WaitFor("PopupSpinWheelRewardsAnimation");
    EXPECT_EQ(GetGoods(), expected);
    EXPECT_FALSE(GetWheel().GetPurchasedGoldenSpin());
}

TEST_F(SpinWheelTest, GoldenSpinCanBeBoughtOnceTheStoreIsReady) {
    GetPlayer().SaveNow();
    StoreTroubles::Get().answerAfter = 20;
    Start();
    ASSERT_TRUE(StepUntil([] { return GetPlayer().IsInitialized() && DataFramework::Get<AWSCognitoLambda>()->HasSeenServer(); }));
    OpenGolden();
    const auto button = Play::Find("PopupDailySpinGolden/Panel/Purchase")->GetComponent<Engine::Button>();
    EXPECT_FALSE(button->IsInteractable());
    EXPECT_TRUE(StepUntil([&] { return button->IsInteractable(); }));
}

class SpinWheelViewTest : public ScreenTest {};

TEST_F(SpinWheelViewTest, WheelCanTurnTwiceWhereverTheJackpotIs) {
    const auto view = Show("<object name='Wheel' extends='SpinWheel'/>").GetComponentInChildren<SpinWheelView>();
    constexpr int wedges = 8;
    for (int jackpot = 0; jackpot < wedges; ++jackpot) {
        SpinDraw draw;
        draw.wedges.assign(wedges, SpinDraw::Reward());
        draw.prizes.resize(wedges);
        draw.winIndex = wedges - 1;
        draw.respinIndex = 2;
        draw.jackpotIndex = jackpot;
        view->Prepare(draw);
        for (const bool isAgain : {false, true}) {
            if (isAgain) view->PrepareRespin();
            view->StartSpin();
            view->StopSpin();
            for (int frame = 0; frame < 400 && view->IsTurning(); ++frame) Frames();
            EXPECT_FALSE(view->IsTurning()) << jackpot;
        }
    }
}

// If the player speeds up the wheel by taps, it may turn more than once in a frame.
TEST_F(SpinWheelViewTest, WheelStopsAtItsPrizeAtAnySpeed) {
    const auto view = Show("<object name='Wheel' extends='SpinWheel'/>").GetComponentInChildren<SpinWheelView>();
    SpinDraw draw;
    draw.wedges.assign(8, SpinDraw::Reward());
    draw.prizes.resize(8);
    draw.winIndex = 3;
    view->Prepare(draw);
    for (const double degrees : {6, 100, 360, 720, 2000}) {
        view->StartSpin();
        view->StopSpin();
        int frames = 0;
        for (; frames < 1000 && view->IsTurning(); ++frames) Engine::World::Get().Step(degrees / 370);
        EXPECT_LT(frames, 1000) << degrees;
        EXPECT_NEAR(view->GetWinWedge().GetTransform().GetEuler().z, 0, 0.1) << degrees;
    }
}

}  // namespace Corvex
