#include "engine/platform/Platform.h"
#include "game/Prices.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/ads/PartnersTest.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/EventManager.h"
#include "game/events/EventNews.h"
#include "game/events/WelcomeWagonManager.h"
#include "game/events/week/PopupComeBack.h"
#include "game/events/week/WelcomeWeekRewardPreview.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/maps/EmptyMap.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/RewardFlyObject.h"
#include "game/state/events/ComebackSetting.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using CommandLibrary::Commands;
using Popup::PopupManager;
using namespace std::chrono_literals;

// Opens and collects daily gifts by taps.
class DailyGiftPopupTest : public PartnersTest {
protected:
    DailyGiftPopupTest() {
        Start();
        EXPECT_TRUE(StepUntil([] {
            return GetPlayer().IsInitialized() && DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived() &&
                   DataFramework::Get<Ads::IAdProvider>()->GetRewarded().IsLoaded();
        }));
        EmptyMap::Show();
        GetPlayer().GetProgress().SetMaxLevel(12);
        GetPlayer().GetProgress().SetMaxEngagedLevel(13);
        gold = GetGold();
    }

    static void ComeOn(int day) {
        Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2025) / 3 / 1) + std::chrono::days(day) + 12h);
        Commands::RunOn(EventNews::ShowGiftOfDay(), PopupManager::GetInstance());
        Pass(0.5);
    }
    static void WaitForGift() {
        Pass(5);
        EXPECT_EQ(GetPopup(), "PopupWelcomeWeekRewardsFly");
        for (const auto& icon : Engine::World::Get().FindComponents<RewardFlyObject>()) {
            for (const auto& text : icon->GetComponentsInChildren<Engine::Text>()) EXPECT_NE(text->GetText(), "") << "empty text";
        }
    }
    static void TapTwice(std::string_view path) {
        Tap(path);
        Tap(path);
    }
    static void Collect() { TapTwice("PopupWelcomeWeek/Panel/Buttons/Collect"); }
    static void Double() { TapTwice("PopupWelcomeWeek/Panel/Buttons/Double/Button"); }
    static std::string GetPopup() { return PopupManager::GetInstance().GetCurrentPopupName(); }
    static int GetGold() { return GetPlayer().GetConsumables().GetGold(); }
    static bool IsFree() { return !PopupManager::GetInstance().HasOpenPopup(); }

    const int firstGift = GetGoldIn("welcomeDay1");
    int gold = 0;
};

TEST_F(DailyGiftPopupTest, SevenDaysGiveSevenGiftsAndAFinalGift) {
    int finalGift = 0;
    for (int day = 0; day < 7; ++day) {
        SCOPED_TRACE(day);
        finalGift += GetGoldIn(fmt::format("welcomeFinal{}", day + 1));
        ComeOn(2 * day);   // the player misses every other day
        WaitForGift();
        EXPECT_EQ(GetGold(), gold) << "the gift isn't collected yet";
        Collect();
        EXPECT_EQ(GetPopup(), "PopupWelcomeWeekRewardsFly") << "the second tap mustn't skip the flight";
        gold += GetGoldIn(fmt::format("welcomeDay{}", day + 1)) + (day == 6 ? finalGift : 0);
        EXPECT_EQ(GetGold(), gold);
        if (day == 6) {
            EXPECT_GE(GetPlayer().GetConsumables().GetHiddenAmount(GoodType::Gold), finalGift) << "the gift box isn't open yet";
            EXPECT_TRUE(StepUntil([] { return GetPopup() == "GiftEffect"; }, 8));
            Pass(5);
            Tap("GiftEffect/CloseButton");
        }
        EXPECT_TRUE(StepUntil(IsFree, 6));
        ComeOn(2 * day);
        EXPECT_TRUE(IsFree()) << "there is only one gift a day";
    }
    ComeOn(20);
    WaitForGift();
    Engine::Input::PressBack();   // closing the popup also collects the gift
    EXPECT_TRUE(StepUntil(IsFree, 6));
    EXPECT_EQ(GetGold(), gold + firstGift);
}

TEST_F(DailyGiftPopupTest, DailyGiftOpensAtOnceIfTheGameStayedOpenOvernight) {
    Engine::World::Get().SetFocus(false);
    Pass(1);
    Engine::Clock::Stop(Engine::Clock::GetUtc() + 12h);
    Engine::World::Get().SetFocus(true);
    Commands::RunOn(EventNews::ShowGiftOfDay(), PopupManager::GetInstance());
    WaitForGift();
}

TEST_F(DailyGiftPopupTest, VideoDoublesTheDailyGift) {
    ComeOn(0);
    WaitForGift();
    Double();
    EXPECT_TRUE(StepUntil([] { return IsShown("AdScreen"); }, 6));
    Pass(16);
    EXPECT_EQ(GetGold(), gold + 2 * firstGift) << "the reward must be granted while the video is still open";
    Tap("AdScreen/Close");
    std::string counted;
    EXPECT_TRUE(StepUntil([&] {
        const auto amount = Play::Find("PopupWelcomeWeekRewardsFly/Top/CurrencyBar/Bar/Amount");
        if (amount && !PopupManager::IsAnimating()) counted = amount->GetComponent<Engine::Text>()->GetText();
        return IsFree();
    }, 12));
    EXPECT_EQ(counted, fmt::to_string(gold + 2 * firstGift)) << "the gold must be counted before the popup closes";
    EXPECT_EQ(GetGold(), gold + 2 * firstGift);
}

TEST_F(DailyGiftPopupTest, DailyGiftCanBeCollectedIfTheVideoFails) {
    for (const bool isLeftEarly : {false, true}) {
        SCOPED_TRACE(isLeftEarly);
        AdTroubles::Get().failsToShow = !isLeftEarly;
        ComeOn(isLeftEarly ? 7 : 0);
        WaitForGift();
        Double();
        if (isLeftEarly) {
            EXPECT_TRUE(StepUntil([] { return IsShown("AdScreen"); }, 6));
            Pass(7);
            Tap("AdScreen/Close");
        }
        EXPECT_TRUE(StepUntil([] { return GetPopup() == "PopupMessage"; }, 8));
        Pass(1);
        // The player can't try again, so the message about the video that they have left mustn't suggest it.
        const auto message = Play::Find("PopupMessage/Panel/Text")->GetComponent<Engine::Text>()->GetText();
        EXPECT_EQ(message, Translate(isLeftEarly ? "dailyGift_videoTooShort" : "pu_error_NoAdAvailable"));
        Tap("PopupMessage/Panel/CloseButton");
        Pass(2);
        EXPECT_FALSE(IsShown("PopupWelcomeWeek/Panel/Buttons/Double"));
        EXPECT_EQ(GetGold(), gold);
        Collect();
        EXPECT_TRUE(StepUntil(IsFree, 6));
        if (!isLeftEarly) EXPECT_EQ(GetGold(), gold += firstGift);
    }
}

// The game is killed before each absence. The player must get only one present for each absence.
TEST_F(DailyGiftPopupTest, TwoWeeksAwayBringAPresentAndEasierLevels) {
    const auto comeBackAfter = [&](std::chrono::hours time) {
        GetPlayer().SaveNow();
        Engine::Clock::Stop(Engine::Clock::GetUtc() + time);
        Start();
        EXPECT_TRUE(StepUntil([] { return GetPlayer().IsInitialized(); }));
        EmptyMap::Show();
        Pass(5);
        Commands::RunOn(DataFramework::Get<WelcomeWagonManager>()->TryTriggerWelcomeWagon(false), PopupManager::GetInstance());
        Pass(2);
    };
    const auto getWinChance = [] { return DataFramework::Get<WelcomeWagonManager>()->GetAdditionalWinChance(); };
    comeBackAfter(24h * 13);
    EXPECT_TRUE(IsFree());
    comeBackAfter(24h * 14);
    EXPECT_EQ(GetPopup(), "PopupWelcomeWagon");
    EXPECT_EQ(GetGold(), gold + GetGoldIn("welcomeBack"));
    EXPECT_NEAR(getWinChance(), 0.3f, 0.001f);
    Tap("PopupWelcomeWagon/Panel/Open");
    Pass(5);
    Tap("PopupWelcomeWagon/Panel/Gift/CloseButton");
    EXPECT_TRUE(StepUntil(IsFree, 3));

    comeBackAfter(24h);
    EXPECT_TRUE(IsFree());
    EXPECT_EQ(GetGold(), gold + GetGoldIn("welcomeBack"));
    EXPECT_NEAR(getWinChance(), 0.15f, 0.001f);
    Engine::Clock::Stop(Engine::Clock::GetUtc() + 25h);
    EXPECT_EQ(getWinChance(), 0);
}

TEST_F(DailyGiftPopupTest, ComebackPresentAlsoComesIfTheGameStayedOpen) {
    Engine::World::Get().SetFocus(false);
    Pass(1);
    Engine::Clock::Stop(Engine::Clock::GetUtc() + 24h * 14);
    Engine::World::Get().SetFocus(true);
    Pass(5);
    for (const char* popup : {"PopupWelcomeWagon", ""}) {
        Commands::RunOn(DataFramework::Get<WelcomeWagonManager>()->TryTriggerWelcomeWagon(false), PopupManager::GetInstance());
        Pass(2);
        EXPECT_EQ(GetPopup(), popup);
        PopupManager::GetInstance().ClearAllStack();
        Pass(2);
    }
}

// If the date didn't have to be confirmed, players without a network could change the phone's date, and get one present after
// another.
TEST_F(DailyGiftPopupTest, ComebackPresentWaitsUntilTheDateIsConfirmed) {
    const auto look = [] {
        Commands::RunOn(DataFramework::Get<WelcomeWagonManager>()->TryTriggerWelcomeWagon(false), PopupManager::GetInstance());
        Pass(2);
    };
    Engine::World::Get().SetFocus(false);
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    Engine::Clock::SetPhoneAhead({});   // forgets the correct date, like a restart of the phone
    Engine::Clock::Stop(Engine::Clock::GetUtc() + 24h * 14);
    Engine::World::Get().SetFocus(true);
    look();
    EXPECT_TRUE(IsFree());
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    GetPlayer().SyncWithServer();
    Pass(2);
    look();
    EXPECT_EQ(GetPopup(), "PopupWelcomeWagon");
}

TEST_F(DailyGiftPopupTest, ComebackEventPaysForEachDay) {
    const auto events = DataFramework::Get<EventManager>();
    ComebackSetting& ladder = GetPlayer().GetProgress().GetEvent<ComebackSetting>();
    GetConfiguration().events.push_back(
        {{"type", "Comeback"}, {"id", "ladder"}, {"numericId", 1}, {"rewardBundleIds", {"videoGold1", "videoGold2"}}});
    events->ParseEvents();
    const auto record = events->GetEvent<Comeback>([](auto&) { return true; });
    events->ActivateEvent(ladder, *record, Placements::DebugMenu, "", true);
    for (const char* button : {"Claim", "Double"}) {
        PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupComeBack>();
        Pass(2);
        TapTwice(fmt::format("PopupComeBack/Panel/Buttons/{}", button));
        if (button == std::string("Double")) {
            Pass(17);
            Tap("AdScreen/Close");
        }
        Pass(5);
        Tap("GiftEffect/CloseButton");
        EXPECT_TRUE(StepUntil(IsFree, 6));
    }
    EXPECT_EQ(GetGold(), gold + GetGoldIn("videoGold1") + 2 * GetGoldIn("videoGold2"));
    EXPECT_EQ(ladder.GetClaimedDaysInStreak(), 2);
}

TEST(WelcomeWeekRewardPreviewTest, PreviewGrowsWithItsGoods) {
    const struct {
        int goods, first;
        Engine::Vector2 size;
    } cases[] = {{1, 1, {130, 160}}, {4, 4, {400, 160}}, {6, 3, {310, 280}}, {7, 3, {400, 280}}, {9, 4, {490, 280}}};
    for (const auto& [goods, first, size] : cases) {
        const auto lanes = Zuzivaz::WelcomeWeekRewardPreview::Arrange(goods);
        EXPECT_EQ(lanes.first, first) << goods;
        EXPECT_EQ(lanes.GetPanelSize(), size) << goods;
    }
}

}  // namespace Corvex
