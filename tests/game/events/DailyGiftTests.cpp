#include <random>

#include "engine/scene/World.h"
#include "game/Lives.h"
#include "game/events/CalendarTest.h"
#include "game/state/events/ComebackSetting.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using namespace std::chrono;
using namespace std::chrono_literals;
using Engine::Clock;

namespace {

// The gifts are 1, 10, 100, … gold. So each digit of the player's gold counts the gifts of one day, and the first digit counts the
// final gifts.
constexpr const char* week = R"({"type": "WelcomeWeek", "id": "week", "numericId": 1,
    "rewardBundleIds": ["0", "1", "2", "3", "4", "5", "6"], "rewardAdditionalBundleIds": ["0", "1", "2", "3", "4", "5", "6"],
    "finalContributionBundleIds": ["7", "none", "none", "none", "none", "none", "none"]})";

void UseCountableGifts() {
    GameConfigurationWrapper& configuration = GetConfiguration();
    configuration.bundles.clear();
    configuration.bundles.emplace_back().id = "none";
    for (int digit = 0, gold = 1; digit <= WelcomeWeekSetting::days; ++digit, gold *= 10) {
        Bundle& bundle = configuration.bundles.emplace_back();
        bundle.id = std::to_string(digit);
        bundle.goods[GoodType::Gold] = gold;
    }
    configuration.events = {Engine::Json::parse(week)};
    configuration.PrepareData();
    DataFramework::Get<EventManager>()->ParseEvents();
}

int CountGold(int gifts) {
    int gold = 0;
    for (int i = 0; i < gifts; ++i) {
        const int day = i % WelcomeWeekSetting::days;
        gold += static_cast<int>(std::pow(10, day));
        if (day == WelcomeWeekSetting::days - 1) gold += static_cast<int>(std::pow(10, WelcomeWeekSetting::days));
    }
    return gold;
}

WelcomeWeekSetting& GetWeek() { return GetPlayer().GetProgress().GetEvent<WelcomeWeekSetting>(); }

// One run of the game, which lasts several days. The player is in Berlin.
class Visitor {
public:
    explicit Visitor(int day) {
        GoTo(day, 4h);
        DataFramework::GetInstance()->Init();
        while (!GetPlayer().IsInitialized()) Step();
        UseCountableGifts();
        if (GetWeek().IsConfigurableActive()) return;
        GetPlayer().GetProgress().SetMaxLevel(5);
        GetPlayer().GetConsumables().SetGold(0);
        const auto events = DataFramework::Get<EventManager>();
        events->ActivateEvent(GetWeek(), *events->GetParsedCorvexEvents().front(), Placements::None, "", true);
        GetPlayer().SaveNow();
    }

    static bool HasGifts(int count) { return GetPlayer().GetConsumables().GetGold() == CountGold(count); }
    // `time` is in UTC, from 4:00 to 26:00. These hours belong to the same gift day all year, because each gift day begins at 5:00
    // in Berlin.
    static void LookIn(int day, minutes time, int frames) {   // takes the day's gift, and plays some frames
        GoTo(day, time);
        if (GetWeek().PrepareTodaysGift()) GetWeek().TakeGifts(false);
        for (int i = 0; i < frames; ++i) Step();
    }

private:
    static void GoTo(int day, minutes time) {
        Clock::Stop(sys_days(2026y / March / 1) + std::chrono::days(day) + time);
        Clock::SetLocalZone("Europe/Berlin");
    }
    static void Step() { Engine::World::Get().Step(0.05); }
};

}  // namespace

TEST(KilledVisitor, EachDailyGiftAndEachFinalGiftIsGrantedOnce) {
    std::mt19937 random(3);
    const auto draw = [&](int below) { return static_cast<int>(random() % below); };
    for (int day = 0, next; day < 62; day = next) {
        next = day + 1 + draw(8);
        EXPECT_TRUE(RunUntilKilled([&] {
            const Visitor visitor(day);
            // The last run was killed just before or after it saved today's gift. In all other cases, return early, which lets the
            // test fail.
            if (!visitor.HasGifts(day) && !visitor.HasGifts(day + 1)) return;
            for (int today = day; today < next; ++today) {
                for (int from = 4 * 60; from < 26 * 60; from += 660) visitor.LookIn(today, minutes(from + draw(660)), 2);
                if (!visitor.HasGifts(today + 1)) return;
                GetPlayer().SaveNow();   // leaving the game has the same effect
            }
            visitor.LookIn(next, minutes(4 * 60 + draw(60)), draw(12));
            raise(SIGKILL);
        })) << "from day " << day;
        random.discard(50);
    }
}

class WelcomeWeekTest : public CalendarTest {
protected:
    WelcomeWeekTest() {
        UseCountableGifts();
        GetProgress().SetMaxLevel(5);
        Clock::SetLocalZone("Europe/Berlin");
        manager->ActivateEvent(setting, *manager->GetParsedCorvexEvents().front(), Placements::None, "", true);
    }

    static void GoTo(int dayOfMarch, minutes time) {   // `time` is local time
        const auto local = sys_days(2026y / March / dayOfMarch) + time;
        Clock::Stop(local - Clock::GetLocalOffset(local - 1h));
    }

    WelcomeWeekSetting& setting = GetWeek();
};

TEST_F(WelcomeWeekTest, NextDailyGiftIsAvailableFromFiveInTheMorning) {
    const struct {
        const char* name;
        int claimDay;
        minutes claim;
        int askDay;
        minutes ask;
        bool isNew;
    } cases[] = {
        {"the same evening", 20, 9h, 20, 23h + 59min, false},
        {"after midnight", 20, 9h, 21, 10min, false},
        {"before 5:00", 20, 23h, 21, 4h + 59min, false},
        {"from 5:00 on", 20, 23h, 21, 5h, true},
        {"late at night, and again before 5:00", 21, 3h + 30min, 21, 4h + 10min, false},
        {"late at night, and again from 5:00 on", 21, 3h + 30min, 21, 5h, true},
        {"summer time has begun, before 5:00", 28, 23h, 29, 4h + 59min, false},
        {"summer time has begun, from 5:00 on", 28, 23h, 29, 5h, true},
        {"weeks later", 1, 9h, 29, 9h, true},
        {"the clock was a day ahead because of a journey", 21, 9h, 20, 12h, false},
    };
    for (const auto& [name, claimDay, claim, askDay, ask, isNew] : cases) {
        SCOPED_TRACE(name);
        setting.RestartGifts(true);
        GoTo(claimDay, claim);
        EXPECT_TRUE(setting.PrepareTodaysGift());
        EXPECT_EQ(setting.TakeGifts(false).today[GoodType::Gold], 1);
        EXPECT_TRUE(setting.TakeGifts(false).today.IsEmpty()) << "a second tap must not grant the gift again";
        GoTo(askDay, ask);
        EXPECT_EQ(setting.PrepareTodaysGift(), isNew);
    }
}

TEST_F(WelcomeWeekTest, FinalGiftShowsItsContributionsSoFar) {
    GetConfiguration().bundles.front().goods = {{GoodType::PowerUpHint, 2}};
    for (int day = 0; day < 3; ++day) {
        GoTo(10 + day, 12h);
        setting.PreviewFinalGift(setting.GetOffer().contribution);
        EXPECT_EQ(setting.GetFinalGiftPreview()[GoodType::PowerUpHint], 2 * day);
        setting.TakeGifts(true);
    }
    EXPECT_EQ(GetPlayer().GetConsumables().GetGold(), 222);
    EXPECT_EQ(setting.GetFinalDayRewards()[GoodType::PowerUpHint], 12);
}

// Older versions first granted the seventh gift, and then the final gift. The game may have been closed between the two.
TEST_F(WelcomeWeekTest, UnclaimedFinalGiftOfAnOlderVersionIsKept) {
    setting.SetFromJsonDataLocally({{"id", "week"}, {"numericId", 1}, {"isConfigurableActive", true}, {"claimedAmount", 7},
                                    {"finalRewardUnlocked", true}, {"lastTimeClaimed", 4000000000000}});
    EXPECT_TRUE(setting.PrepareTodaysGift());
    EXPECT_EQ(setting.TakeFinalReward()[GoodType::Gold], 10000000);
    EXPECT_TRUE(setting.TakeFinalReward().IsEmpty());
    EXPECT_EQ(setting.GetCurrentClaimIndex(), 0);
}

TEST_F(WelcomeWeekTest, EventWithAMissingDayIsLoggedAndDoesntOpen) {
    TakeLog();
    Use(R"([{"type": "WelcomeWeek", "id": "short", "numericId": 2, "rewardBundleIds": ["0", "1", "2", "3", "4", "gone"]}])");
    EXPECT_NE(TakeLog().find("short"), std::string::npos);
    setting.Reset();
    manager->ActivateEvent(setting, *manager->GetParsedCorvexEvents().front(), Placements::None, "", true);
    EXPECT_NE(TakeLog().find("Invalid config for comeback's rewardBundleIds(length = 6)!"), std::string::npos);
    EXPECT_FALSE(setting.PrepareTodaysGift());
}

TEST_F(WelcomeWeekTest, ComebackStreakEndsAfterTwoDaysAway) {
    ComebackSetting& ladder = GetProgress().GetEvent<ComebackSetting>();
    Comeback comeback;
    comeback.rewardBundleIds = {"0"};
    GoTo(20, 12h);
    EXPECT_TRUE(ladder.CanShowPopup(&comeback));
    ladder.OnClaimed();
    EXPECT_FALSE(ladder.CanShowPopup(&comeback)) << "there is only one reward a day";
    GoTo(21, 1h);
    EXPECT_TRUE(ladder.CanShowPopup(&comeback));
    GoTo(22, 23h);
    EXPECT_TRUE(ladder.IsComebackInProgress());
    GoTo(23, 0h);
    EXPECT_FALSE(ladder.IsInStreak());
}

}  // namespace Corvex
