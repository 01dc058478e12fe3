#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/ads/PartnersTest.h"
#include "game/backend/GameConfigLoader.h"
#include "game/events/EventsOnMap.h"
#include "game/events/week/WelcomeWeekRewardPreview.h"
#include "game/foundation/commands/Commands.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/WelcomeWeekSetting.h"

namespace Corvex {

using CommandLibrary::Commands;
using Popup::PopupManager;
using namespace std::chrono_literals;

// The first thing in the morning, by taps.
class DailyGiftPopupTest : public PartnersTest {
protected:
    DailyGiftPopupTest() {
        Start();
        EXPECT_TRUE(StepUntil([] {
            return GetPlayer().IsInitialized() && DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived() &&
                   DataFramework::Get<Ads::IAdProvider>()->GetRewarded().IsLoaded();
        }));
        GetPlayer().GetProgress().SetMaxLevel(12);
        gold = GetGold();
    }

    static void ComeOn(int day) {
        Engine::Clock::Stop(std::chrono::sys_days(std::chrono::year(2025) / 3 / 1) + std::chrono::days(day) + 12h);
        Commands::RunOn(EventsOnMap::AttemptComeback(), PopupManager::GetInstance());
        Pass(0.5);
    }
    static void WaitForGift() {
        Pass(5);
        EXPECT_EQ(GetPopup(), "PopupWelcomeWeekRewardsFly");
    }
    static void TapTwice(std::string_view path) {
        Tap(path);
        Tap(path);
    }
    static void Collect() { TapTwice("PopupWelcomeWeek/Panel/Buttons/Collect"); }
    static void Double() { TapTwice("PopupWelcomeWeek/Panel/Buttons/Double/Button"); }
    static std::string GetPopup() { return PopupManager::GetInstance().GetCurrentPopupName(); }
    static int GetGold() { return GetPlayer().GetConsumables().GetGold(); }
    static bool IsFree() { return !PopupManager::GetInstance().HasOpenPu(); }

    int gold = 0;
};

TEST_F(DailyGiftPopupTest, SevenMorningsBringSevenGiftsAndALargeOne) {
    const int golden[] = {50, 0, 0, 0, 75, 0, 100 + 200};
    for (int day = 0; day < 7; ++day) {
        SCOPED_TRACE(day);
        ComeOn(2 * day);   // he misses every other
        WaitForGift();
        EXPECT_EQ(GetGold(), gold) << "he hasn't taken it yet";
        Collect();
        EXPECT_EQ(GetGold(), gold += golden[day]);
        if (day == 6) {
            EXPECT_TRUE(StepUntil([] { return GetPopup() == "GiftEffect"; }, 8));
            Pass(5);
            Tap("GiftEffect/CloseButton");
        }
        EXPECT_TRUE(StepUntil(IsFree, 6));
        ComeOn(2 * day);
        EXPECT_TRUE(IsFree()) << "once a day";
    }
    ComeOn(20);
    WaitForGift();
    Engine::Input::PressBack();   // takes it, too
    EXPECT_TRUE(StepUntil(IsFree, 6));
    EXPECT_EQ(GetGold(), gold + 50);
}

TEST_F(DailyGiftPopupTest, AVideoDoublesIt) {
    ComeOn(0);
    WaitForGift();
    Double();
    EXPECT_TRUE(StepUntil([] { return IsShown("AdScreen"); }, 6));
    Pass(16);
    EXPECT_EQ(GetGold(), gold + 100) << "though the video is still there";
    Tap("AdScreen/Close");
    EXPECT_TRUE(StepUntil(IsFree, 12));
    EXPECT_EQ(GetGold(), gold + 100);
}

TEST_F(DailyGiftPopupTest, WithoutTheVideoItIsStillThere) {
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
        Tap("PopupMessage/Panel/CloseButton");
        Pass(2);
        EXPECT_FALSE(IsShown("PopupWelcomeWeek/Panel/Buttons/Double"));
        EXPECT_EQ(GetGold(), gold);
        Collect();
        EXPECT_TRUE(StepUntil(IsFree, 6));
        if (!isLeftEarly) EXPECT_EQ(GetGold(), gold += 50);
    }
}

TEST(WelcomeWeekRewardPreviewTest, GrowsWithItsGoods) {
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
