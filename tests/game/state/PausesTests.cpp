#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/LiveOpsTest.h"
#include "game/events/DailyReset.h"
#include "game/popups/framework/AutoPopupLogic.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/events/ComebackSetting.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using namespace std::chrono_literals;

// Each countdown starts while the phone's clock is a year ahead. It must be over once the clock is right.
TEST_F(LiveOpsTest, CountdownsFromAWrongFutureDateEndWhenTheClockIsRight) {
    UserConsumables& goods = GetPlayer().GetConsumables();
    ClubSettings& club = settings.GetClubSettings();
    const struct {
        const char* name;
        std::function<void()> begin;
        std::function<bool()> isRunning;
    } cases[] = {
        {"a free life", [&] { goods.SetFreeHeartCooldownSeconds(1800); },
         [&] { return goods.GetFreeHeartCooldownLeft(30min) > 0; }},
        {"a free box", [&] { goods.SetFreeGiftCooldownSeconds(600); }, [&] { return goods.GetFreeGiftCooldownLeft(10min) > 0; }},
        {"free gold", [&] { settings.SetFreeGoldTimeoutSeconds(3600); },
         [&] { return settings.GetFreeGoldTimeoutSecondsLeft(1h) > 0; }},
        {"club lives", [&] { club.SetHelpRequestSecondsLeft(4 * 3600); }, [&] { return club.GetHelpRequestSecondsLeft() > 0; }},
        {"unlimited lives", [&] { goods.UpdateVirtualGoods({}, UserConsumables::Goods{{GoodType::UnlimitedHeart, 60}}); },
         [&] { return goods.GetUnlimitedHeartsActive(); }},
        {"today's tasks", [&] { GetProgress().SetDailyChallengeSecondsLeft(GetSecondsToReset()); },
         [&] { return GetProgress().GetDailyChallengeSecondsLeft() > 0; }},
        {"visit streak", [&] { GetProgress().GetEvent<ComebackSetting>().OnClaimed(); },
         [&] { return GetProgress().GetEvent<ComebackSetting>().IsInStreak(); }},
    };
    for (const auto& [name, begin, isRunning] : cases) {
        SCOPED_TRACE(name);
        begin();
        EXPECT_TRUE(isRunning());
        Wait(24h * 365);
        EXPECT_FALSE(isRunning());
        begin();
        EXPECT_TRUE(isRunning());
        Wait(-24h * 365);
        EXPECT_FALSE(isRunning());
    }
}

}  // namespace Corvex
