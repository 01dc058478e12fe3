#include "game/state/events/LuckyWheelSetting.h"

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/events/CalendarTest.h"
#include "game/events/wheel/SpinWheel.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using namespace std::chrono_literals;
using SpinState = LuckyWheelSetting::SpinState;

// A wheel that needs ten stars a day. Each day begins at 4:00 local time.
class LuckyWheelTest : public CalendarTest {
protected:
    LuckyWheelTest() {
        for (const auto& [id, good] : {std::pair("gold", GoodType::Gold), std::pair("spin", GoodType::GoldenSpinTicket)}) {
            Bundle& bundle = GetConfiguration().bundles.emplace_back();
            bundle.id = id;
            bundle.goods[good] = good == GoodType::Gold ? 250 : 1;
        }
        GetConfiguration().PrepareData();
        Engine::Clock::SetLocalZone("Europe/Berlin");
        SetLocalTime(std::chrono::year(2026) / 3 / 1, 12h);
        Begin();
    }
    void Begin() {
        Use(R"([{"type": "LuckyWheel", "id": "daily", "numericId": 1, "minStars": 10, "wedgeAmount": 1,
                 "resetHour": 4, "superLuckyWheelId": 2, "rewards": [{"bundleId": "gold", "possibility": "100"}]},
                {"type": "LuckyWheel", "id": "golden", "numericId": 2, "wedgeAmount": 1,
                 "rewards": [{"bundleId": "gold", "possibility": "100"}]}])");
        Run(manager->TryActivateEvent(wheel));
        wheel.UpdateDailySpin();
    }
    static void SetLocalTime(std::chrono::year_month_day day, std::chrono::milliseconds time) {
        const Engine::UtcTime utc = std::chrono::sys_days(day) + time;
        Engine::Clock::Stop(utc - Engine::Clock::GetLocalOffset(utc - Engine::Clock::GetLocalOffset(utc)));
    }
    void Pay() {
        auto ticket = GetConfiguration().GetBundleById("spin");
        hub->GetConsumables().UpdateVirtualGoods({}, &*ticket);
    }
    int GetGold() { return hub->GetConsumables().GetGold(); }

    LuckyWheelSetting& wheel = GetProgress().GetEvent<LuckyWheelSetting>();
};

TEST_F(LuckyWheelTest, StarsPayForOneSpinADayAndMoneyForMore) {
    EXPECT_EQ(wheel.GetSpinAvailableState(), SpinState::StarsNeeded);
    wheel.SetStarsForSpinCollected(9);
    EXPECT_EQ(wheel.GetMissingStars(), 1);
    wheel.SetStarsForSpinCollected(10);
    EXPECT_EQ(wheel.GetSpinAvailableState(), SpinState::Claimable);

    SpinWheel::GrantFreePrize(*GetConfiguration().GetBundleById("gold"));
    EXPECT_EQ(GetGold(), 250);
    EXPECT_EQ(wheel.GetSpinAvailableState(), SpinState::Claimable) << "the golden spin is still available";
    Pay();
    SpinWheel::GrantGoldenPrize(*GetConfiguration().GetBundleById("gold"));
    EXPECT_EQ(GetGold(), 2 * 250);
    EXPECT_EQ(wheel.GetSpinAvailableState(), SpinState::ClaimedToday);
    EXPECT_FALSE(wheel.GetPurchasedGoldenSpin());

    Pay();   // the player gets another golden spin, which is part of an offer
    EXPECT_EQ(wheel.GetSpinAvailableState(), SpinState::Claimable);
    EXPECT_FALSE(wheel.GetClaimedGoldenSpin());
}

TEST_F(LuckyWheelTest, AnalyticsReportThePrizeAndTheStars) {
    wheel.SetStarsForSpinCollected(10);
    SpinWheel::GrantFreePrize(*GetConfiguration().GetBundleById("gold"));
    const auto report = analytics->Get("CorvexEventProgression").back()->GetDataDict();
    EXPECT_EQ(report.Find("spinWheel.claimBundleId")->ToText(), "gold");
    EXPECT_EQ(report.Find("eventProgression.spinwheel.claimedNormalSpin")->ToText(), "True");
    EXPECT_EQ(report.Find("eventProgression.spinwheel.collectedStars")->ToText(), "10");
}

// Summer time begins on March 29, so that night is an hour shorter.
TEST_F(LuckyWheelTest, EachDayOfTheWheelBeginsAtFourLocalTime) {
    for (int day = 2; day <= 31; ++day) {
        const auto date = std::chrono::year(2026) / 3 / day;
        const int seed = wheel.GetSeed(LuckyWheelSetting::Wheel::Normal);
        wheel.SetStarsForSpinCollected(12);
        SetLocalTime(date, 4h - 1ms);
        wheel.UpdateDailySpin();
        ASSERT_EQ(wheel.GetStarsForSpinCollected(), 12) << day;
        ASSERT_EQ(wheel.GetSeed(LuckyWheelSetting::Wheel::Normal), seed) << day;
        SetLocalTime(date, 4h);
        wheel.UpdateDailySpin();
        ASSERT_EQ(wheel.GetStarsForSpinCollected(), 0) << day;
    }
}

TEST_F(LuckyWheelTest, DayOfAWrongDateEndsOnceTheDateIsCorrected) {
    Wait(24h * 365);
    wheel.UpdateDailySpin();
    wheel.SetStarsForSpinCollected(5);
    Wait(-24h * 365);
    wheel.UpdateDailySpin();
    EXPECT_EQ(wheel.GetStarsForSpinCollected(), 0);
}

TEST_F(LuckyWheelTest, GoldenSpinIsKeptUntilItIsUsed) {
    Pay();
    Wait(48h);
    wheel.UpdateDailySpin();
    EXPECT_TRUE(wheel.GetPurchasedGoldenSpin()) << "the golden spin must be kept on the next days";
    manager->DisableEvent(Placements::None, "", wheel, wheel.GetCurrentConfig());
    Pay();   // the player pays while there is no wheel
    Begin();
    for (int i = 0; i < 2; ++i) {
        EXPECT_TRUE(wheel.GetPurchasedGoldenSpin()) << i;
        EXPECT_FALSE(wheel.GetClaimedGoldenSpin()) << "the player must be able to use both spins on the same day";
        SpinWheel::GrantGoldenPrize(*GetConfiguration().GetBundleById("gold"));
    }
    EXPECT_FALSE(wheel.GetPurchasedGoldenSpin());
}

TEST_F(LuckyWheelTest, GoldenWheelNeverReplacesTheDailyWheel) {
    GetConfiguration().events.erase(GetConfiguration().events.begin());   // removes the daily wheel
    manager->ParseEvents();
    Run(manager->TryActivateEvent(wheel));
    EXPECT_FALSE(wheel.IsAssigned());
}

TEST_F(LuckyWheelTest, WheelWithoutPrizesDoesntOpen) {
    wheel.SetStarsForSpinCollected(10);
    std::erase_if(GetConfiguration().bundles, [](const Bundle& bundle) { return bundle.id == "gold"; });
    GetConfiguration().PrepareData();
    EXPECT_EQ(wheel.GetSpinAvailableState(), SpinState::NoConfiguration);
}

}  // namespace Corvex
