#include <fmt/chrono.h>

#include "engine/core/CronSchedule.h"
#include "engine/core/Enum.h"
#include "game/Luck.h"
#include "game/config/documents/Encryption.h"
#include "game/events/CalendarTest.h"
#include "game/state/liveops/EventSetting.h"
#include "game/state/liveops/OffersSetting.h"

namespace Corvex {
namespace {

using namespace std::chrono;
using Types = CorvexEvent::EventTypes;
using Begins = bool (*)(year_month_day date);

bool IsOn(year_month_day date, weekday which) { return weekday(sys_days(date)) == which; }
bool IsNth(year_month_day date, weekday which, unsigned n) { return IsOn(date, which) && (unsigned(date.day()) - 1) / 7 + 1 == n; }
bool IsSnowy(year_month_day date) { return date.month() == December && date.day() <= day(28); }

int CountPassDays(year_month_day date) { return (sys_days(date.year() / date.month() / Wednesday[last]) - sys_days(date)).count(); }

// The expected calendar. Each day begins at 8:00 UTC.
const struct Entry {
    Types type;
    const char* id;
    int days;   // 0: until the last Wednesday of the month
    Begins begins;
} expectedEvents[] = {
    {Types::StreakEvent, "lighthouse", 3, [](auto date) { return IsOn(date, Monday) && !IsSnowy(date); }},
    {Types::StreakEvent, "winterLighthouse", 3, [](auto date) { return IsOn(date, Monday) && IsSnowy(date); }},
    {Types::MiniTournament, "regatta", 4, [](auto date) { return IsOn(date, Thursday); }},
    {Types::SuperBoosterEvent, "superBomb", 4, [](auto date) { return IsNth(date, Saturday, 1) || IsNth(date, Saturday, 3); }},
    {Types::SuperBoosterEvent, "superStorm", 4, [](auto date) { return IsNth(date, Saturday, 2) || IsNth(date, Saturday, 4); }},
    {Types::BoosterSale, "saturdaySale", 1, [](auto date) { return IsOn(date, Saturday); }},
    {Types::PiggySale, "piggyWednesday", 1, [](auto date) { return IsOn(date, Wednesday); }},
    {Types::BattlePass, "cityPass", 0, [](auto date) { return IsNth(date, Tuesday, 1); }},
    {Types::Survey, "survey", 7, [](auto date) { return IsNth(date, Tuesday, 2); }},
};

std::string GetExpected(Types type, Engine::UtcTime time) {   // for example "regatta MiniTournament_2027010708", or empty
    const auto today = floor<days>(time - 8h);
    for (const Entry& entry : expectedEvents) {
        if (entry.type != type) continue;
        for (auto begin = today; begin > today - days(31); begin -= days(1)) {
            if (!entry.begins(begin)) continue;
            const int length = entry.days ? entry.days : CountPassDays(begin);
            if (today < begin + days(length)) return fmt::format("{} {}_{:%Y%m%d}08", entry.id, Engine::ToName(type), begin);
            break;
        }
    }
    return "";
}

class CalendarModelTest : public CalendarTest, protected Luck {
protected:
    void UseBuiltIn() {
        hub->GetObject().GetComponent<GameConfigBehaviour>()->UpdateGameConfiguration(
            Encryption::GetCheckedJsonData("gameConfiguration")->dump());
        manager->ParseEvents();
    }
};

}  // namespace

// Opens the game at random times for three years. The active events and their start dates must match the expected calendar.
TEST_F(CalendarModelTest, EventsRunOnTheExpectedDays) {
    UseBuiltIn();
    GetProgress().SetMaxWorld(2);
    GetProgress().SetMaxEngagedLevel(130);

    std::exponential_distribution<> hoursAway(1 / 27.0);
    std::map<std::string, int> seen;
    const Engine::UtcTime end = sys_days(2030y / January / 1);
    for (Engine::UtcTime time = sys_days(2027y / January / 1) + 30s; time < end; time += 60s * (1 + int(60 * hoursAway(random)))) {
        Engine::Clock::Stop(time);
        Run(manager->TryActivateEvents(Placements::None));
        for (const auto& setting : GetProgress().GetEvents()) {
            const Types type = setting->GetEventType();
            if (std::ranges::find(expectedEvents, type, &Entry::type) == std::end(expectedEvents)) continue;
            std::string running;
            if (setting->IsConfigurableActive()) {
                running = setting->GetId() + ' ' + setting->GetCurrentConfigurableSubId();
                ++seen[setting->GetId()];
            }
            ASSERT_EQ(running, GetExpected(type, time)) << fmt::format("{:%F %R}", time);
        }
        analytics->events.clear();
    }
    EXPECT_EQ(seen.size(), std::size(expectedEvents));
}

TEST_F(CalendarModelTest, BoughtOfferReturnsOnItsNextDates) {
    UseBuiltIn();
    int count = 0;
    for (const CorvexOffer& offer : GetConfiguration().offers) {
        if (offer.IsForOutOfMoves() || offer.start.startCron.empty()) continue;
        SCOPED_TRACE(offer.id);
        const auto start = *Engine::CronSchedule(offer.start.startCron).GetNext(Engine::Clock::GetUtc());
        const auto end = *Engine::CronSchedule(offer.end.endCron).GetNext(start);
        OfferSetting& setting = settings.GetOffers()[offer];
        Engine::Clock::Stop(start + 1min);
        ASSERT_TRUE(setting.CanActivate(offer));
        setting.Activate(offer, Placements::None, "");
        Wait(1min);
        setting.DeactivateIfPossible(offer, true, {}, ItemEndReason::SoldOut);
        EXPECT_FALSE(setting.CanActivate(offer));
        Engine::Clock::Stop(end - 1min);
        EXPECT_FALSE(setting.CanActivate(offer));
        Engine::Clock::Stop(*Engine::CronSchedule(offer.start.startCron).GetNext(end) + 1min);
        EXPECT_TRUE(setting.CanActivate(offer));
        ++count;
    }
    EXPECT_EQ(count, 3);
}

}  // namespace Corvex
