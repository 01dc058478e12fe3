#include "game/events/BattlePassManager.h"

#include "engine/graphics/Camera.h"
#include "engine/graphics/Screen.h"
#include "engine/scene/Templates.h"
#include "engine/text/Text.h"
#include "game/Prices.h"
#include "game/audio/AudioController.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/ContentTroubles.h"
#include "game/events/EventManager.h"
#include "game/events/pass/BPStageUI.h"
#include "game/events/pass/BattlePassEnterButton.h"
#include "game/events/pass/PopupBattlePassPage.h"
#include "game/foundation/extensions/Translation.h"
#include "game/maps/LevelReturn.h"
#include "game/maps/MapTest.h"
#include "game/maps/MapVisits.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/BattlePassSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/page/CityPassBundlePack.h"
#include "game/store/page/Store.h"
#include "game/store/purchases/ShopProductManager.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"
#include "services/Services.h"

namespace Corvex {

using Popup::PopupManager;
using Zuzivaz::PopupBattlePassPageV2;

// Plays the city pass by tapping on the screen.
class CityPassTest : public MapTest {
protected:
    CityPassTest() {
        Reach({0, 40});
        // No micro event must open before the city pass.
        DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration()->microEvents.clear();
        std::erase_if(GetConfiguration().events, [](const Engine::Json& event) { return event.value("type", "") != "BattlePass"; });
        const auto events = DataFramework::Get<EventManager>();
        events->ParseEvents();   // only the city pass is left, so no other event opens a popup
        const auto record = events->GetEvent<BattlePass>([](auto&) { return true; });
        events->ActivateEvent(pass, *record, Placements::DebugMenu, "", true);
        pass.SetIntroduced(true);
        manager->UpdateState();
        manager->SaveShownProgress(BattlePassProgressType::ShowIncreaseAnimationInPage);
        StepUntil([this] { return manager->IsAddressableReady(); });
    }
    ~CityPassTest() override {   // ignores errors in templates, which another test checks
        std::erase_if(errors, [](const std::string& error) { return error.starts_with("templates/"); });
    }

    void WaitForPage() {   // waits until the page is open and its animations have ended
        StepUntil([this] {
            page = PopupManager::GetInstance().GetPopup<PopupBattlePassPageV2>();
            return page && PopupManager::GetInstance().GetCurrentPopup() == page && !PopupManager::IsAnimating();
        });
        Step(0.5);
        StepUntil([this] { return !page->GetObject().Find("Blocker")->IsActive(); });
    }
    void Take(const char* side, int stage = 0) {
        TapAt(page->GetObject().Find(fmt::format("Panel/View/Content/Stages/Stage{}/{}/Card/Back", stage, side))->GetTransform());
    }
    static bool IsOpen(std::string_view popup) { return PopupManager::GetInstance().GetCurrentPopupName() == popup; }
    static int GetGold() { return GetPlayer().GetConsumables().GetGold(); }

    BattlePassSetting& pass = GetProgress().GetEvent<BattlePassSetting>();
    Engine::Handle<BattlePassManager> manager = BattlePassManager::GetInstance();
    Engine::Handle<PopupBattlePassPageV2> page;
};

// Installs the store and the services it needs. The content server is down, so the game uses its built-in cities.
struct WithStore {
    WithStore() {
        ContentTroubles::Get().refused = 1;
        Services::Install();
    }
    ~WithStore() { ContentTroubles::Get() = {}; }
};
class GoldenTicketTest : WithStore, public CityPassTest {
protected:
    void Buy() {
        StepUntil([] { return IsOpen("PopupBattlePassTicketPurchase") && !PopupManager::IsAnimating(); });
        Step(0.5);
        TapPopup("Panel/Purchase");
        StepUntil([] { return IsOpen("GiftEffect"); });
        while (IsOpen("GiftEffect") && !HasFailure()) TapPopup("CloseButton");
        Step(1);
    }
};

TEST_F(CityPassTest, WonLevelGivesPointsThatUnlockRewards) {
    OpenMap();
    TapLevel(40);
    WinLevel();
    EXPECT_GT(pass.GetCollectedPoints(), 0);
    TapOn(*BattlePassEnterButton::GetInstance());
    WaitForPage();
    EXPECT_EQ(page->GetObject().Find("Panel/Head/Title/Label")->GetComponent<Engine::Text>()->GetText(), "City pass");
    EXPECT_EQ(pass.GetPointsSinceLastSeen(), 0) << "the page has shown the points";
    const int gold = GetGold();
    for (int i = 0; i < 2; ++i) {
        Take("Free");
        EXPECT_EQ(GetGold(), gold + GetGoldIn("cityPassFree00"));
        WaitForPage();
    }
}

TEST_F(CityPassTest, ManyPointsMakeNoNoise) {
    // The numbers of sounds are consecutive.
    const auto playSound = [] { return AudioController::GetInstance().PlayAudio(SoundEffectType::UIButton); };
    OpenMap();
    manager->AddCollectedPoints(50);   // a token flies for each of them
    const auto first = playSound();
    TapOn(*BattlePassEnterButton::GetInstance());
    WaitForPage();
    EXPECT_LT(playSound() - first, 50);
}

TEST_F(CityPassTest, OnlyTheFirstWinOfALevelGivesPoints) {
    GetProgress().GetLevel({0, 5}).Won(1000, 1, 6, false);
    OpenMap();
    TapLevel(5);
    WinLevel();
    EXPECT_EQ(pass.GetCollectedPoints(), 0);
}

TEST_F(CityPassTest, MissingPicturesAreLoadedOnTheNextReturnToTheMap) {
    OpenMap();
    manager->ForgetImages();   // as if the download had failed at the start
    map->GetComponent<LevelReturn>()->ApplyProgress({}, LeaveLevelType::Win);
    StepUntil([this] { return manager->IsAddressableReady(); }, 5);
    EXPECT_TRUE(BattlePassEnterButton::GetInstance()->GetObject().IsActive());
}

// Stages outside the screen are hidden.
TEST_F(CityPassTest, AllStagesOnATallScreenAreVisible) {
    Engine::Screen::SetSize({1080, 2400});
    OpenMap();
    TapOn(*BattlePassEnterButton::GetInstance());
    WaitForPage();
    for (const auto& stage : page->GetComponentsInChildren<BPStageUI>()) {
        const auto place = PopupManager::GetInstance().GetPopupCamera()->WorldToScreen(stage->GetTransform().GetPosition());
        const bool isOnScreen = place.y > 0 && place.y < Engine::Screen::GetSize().y;
        EXPECT_TRUE(!isOnScreen || stage->GetFreeButtonUI()->GetObject().IsActive()) << stage->GetLevel();
    }
}

TEST_F(CityPassTest, LessonFollowsTheIntroduction) {
    OpenMap();
    pass.SetIntroduced(false);
    FTUEManager& lessons = *FTUEManager::GetInstance();
    lessons.areTutorialsEnabled = true;
    map->GetComponent<LevelReturn>()->ApplyProgress({.newLevelUnlocked = true}, LeaveLevelType::Win);
    StepUntil([] { return IsOpen("PopupBattlePassEnter") && !PopupManager::IsAnimating(); });
    PopupManager::GetInstance().ClosePopup();
    StepUntil([&] { return lessons.IsRunningFTUE<BattlePassFTUE>(); }, 5);
    lessons.areTutorialsEnabled = false;
}

TEST_F(CityPassTest, TapOrBackButtonSkipsTheAnimationsOfThePage) {
    OpenMap();
    manager->AddCollectedPoints(36);
    TapOn(*BattlePassEnterButton::GetInstance());
    const auto isBusy = [this] {
        page = PopupManager::GetInstance().GetPopup<PopupBattlePassPageV2>();
        return page && page->GetObject().Find("Blocker")->IsActive();
    };
    const auto endBy = [&](const std::function<void()>& press) {
        StepUntil(isBusy);
        Step(0.5);
        EXPECT_TRUE(isBusy());
        press();
        Step(1.2);
        EXPECT_FALSE(isBusy());
        EXPECT_EQ(Engine::Clock::GetScale(), 1);
    };
    endBy(&Engine::Input::PressBack);
    EXPECT_EQ(pass.GetPointsSinceLastSeen(), 0);
    WaitForPage();
    Take("Free", pass.GetCurrentLevel());
    endBy([this] { TapAt(page->GetTransform()); });
}

TEST_F(CityPassTest, ClaimableRewardStaysMarkedAfterAConfigurationUpdate) {
    OpenMap();
    manager->AddCollectedPoints(12);
    const int stage = pass.GetCurrentLevel();
    ASSERT_GT(stage, 0);
    TapOn(*BattlePassEnterButton::GetInstance());
    const auto canTake = [&] {
        page = PopupManager::GetInstance().GetPopup<PopupBattlePassPageV2>();
        const auto sign =
            page ? page->GetObject().Find(fmt::format("Panel/View/Content/Stages/Stage{}/Free/Card/Back/Take", stage)) : nullptr;
        return sign && sign->IsActiveSelf();
    };
    StepUntil(canTake);
    manager->onUpdateUI();
    WaitForPage();
    EXPECT_TRUE(canTake());
}

TEST_F(CityPassTest, UnclaimedRewardsAreGrantedWhenThePassEnds) {
    OpenMap();
    manager->AddCollectedPoints(12);
    TapOn(*BattlePassEnterButton::GetInstance());
    WaitForPage();
    const int gold = GetGold(), rewards = GetGoldIn("cityPassFree00") + GetGoldIn("cityPassFree01");
    Engine::Clock::Stop(Engine::Clock::GetUtc() + std::chrono::days(40));
    Step();
    const auto timeLeft = page->GetObject().Find("Panel/Head/Title/Time/Text")->GetComponent<Engine::Text>();
    EXPECT_EQ(timeLeft->GetText(), Translate("generic_ended"));
    StepUntil([] { return IsOpen("PopupBattlePassExit") && !PopupManager::IsAnimating(); });
    EXPECT_EQ(GetGold(), gold + rewards) << "the gold must be granted before any popup shows it";
    EXPECT_FALSE(pass.IsConfigurableActive());
    Step(2);
    TapPopup("Panel/GoCloseButton");
    StepUntil([] { return IsOpen("GiftEffect"); });
    EXPECT_EQ(GetShownGold(), gold) << "the gift box isn't open yet";
    EXPECT_FALSE(BattlePassEnterButton::GetInstance()->GetObject().IsActive());
}

TEST_F(CityPassTest, ExitPopupMentionsGiftsOnlyIfSomeAreLeft) {
    OpenMap();
    pass.CollectFreeRewardAt(0);
    Engine::Clock::Stop(Engine::Clock::GetUtc() + std::chrono::days(40));
    StepUntil([] { return IsOpen("PopupBattlePassExit") && !PopupManager::IsAnimating(); });
    const auto text = PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Panel/Text")->GetComponent<Engine::Text>();
    EXPECT_EQ(text->GetText(), Translate("cityPass_exit_noGifts"));
    TapPopup("Panel/GoCloseButton");
    Step(2);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
}

TEST_F(CityPassTest, PassWithAStartDateInTheFutureIsEnded) {
    OpenMap();
    Engine::Clock::Stop(Engine::Clock::GetUtc() - std::chrono::days(400));
    StepUntil([this] { return !pass.IsConfigurableActive(); });
}

TEST_F(CityPassTest, PassThatEndsDuringALevelStaysActiveUntilTheMapOpens) {
    OpenMap();
    TapLevel(40);
    Engine::Clock::Stop(Engine::Clock::GetUtc() + std::chrono::days(40));
    Step(3);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
    EXPECT_TRUE(pass.IsConfigurableActive());
    PlayToWin();
    LeaveWonLevel();
    StepUntil([] { return IsOpen("PopupBattlePassExit"); });
    EXPECT_TRUE(map->GetComponent<MapVisits>()->IsInView());
}

TEST_F(GoldenTicketTest, GoldenTicketUnlocksThePaidRewards) {
    manager->OpenBattlePassPage();
    WaitForPage();
    Take("Paid");
    Buy();
    EXPECT_TRUE(pass.IsGolden());
    WaitForPage();   // the page first shows how the locks disappear
    const int gold = GetGold();
    Take("Paid");
    EXPECT_EQ(GetGold(), gold + GetGoldIn("cityPassPaid00"));
}

TEST_F(GoldenTicketTest, PageShowsTheTicketThatThePlayerBuysWhileTheyCloseIt) {
    manager->OpenBattlePassPage();
    WaitForPage();
    TapPopup("Panel/Head/CloseButton");
    Buy();
    const auto ownTicket = page->GetObject().Find("Panel/Head/Meter/Ticket/Own");
    EXPECT_TRUE(Play::Until([&] { return ownTicket->IsActive(); }, 1)) << "the ticket has landed by now";
}

// The player has given up waiting for the payment, and looks at the page, or is about to leave it.
TEST_F(GoldenTicketTest, PageShowsATicketThatArrivesLate) {
    const auto events = DataFramework::Get<EventManager>();
    const auto record = events->GetEvent<BattlePass>([](auto&) { return true; });
    for (const bool isLeaving : {false, true}) {
        SCOPED_TRACE(isLeaving);
        pass.Reset();   // takes the ticket away
        events->ActivateEvent(pass, *record, Placements::DebugMenu, "", true);
        manager->OpenBattlePassPage();
        WaitForPage();
        if (isLeaving) TapPopup("Panel/Head/CloseButton");   // opens the offer
        Step(2);
        const auto ownTicket = page->GetObject().Find("Panel/Head/Meter/Ticket/Own");
        EXPECT_FALSE(ownTicket->IsActive());
        manager->EnableGoldenPass("cityPassTicket");
        EXPECT_TRUE(Play::Until([&] { return ownTicket->IsActive(); }, 3));
        WaitForPage();   // the locks open
        PopupManager::GetInstance().ClosePopup();
        StepUntil([] { return PopupManager::GetInstance().IsClear() && !PopupManager::IsAnimating(); });
    }
}

TEST_F(GoldenTicketTest, GoldenTicketIsSoldOnlyOnce) {
    StepUntil([] { return DataFramework::Get<ShopProductManager>()->IsReady(); });
    auto& shop = *Engine::SceneObject::Instantiate(Engine::Templates::Get("Store"), &PopupManager::GetInstance().GetPopupParent())
                      .GetComponent<Purchasable::Store>();
    shop.UpdateItems(Purchasable::ShopViewStat::Collapsed);
    const auto isForSale = [&] { return static_cast<bool>(shop.GetComponentInChildren<Purchasable::CityPassBundlePack>()); };
    EXPECT_TRUE(isForSale());
    manager->ShowTicketPurchase();
    Buy();
    EXPECT_FALSE(isForSale());
    manager->ShowTicketPurchase();
    Step(1);
    EXPECT_FALSE(PopupManager::GetInstance().HasOpenPopup());
}

}  // namespace Corvex
