#include <gtest/gtest.h>

#include "engine/core/KnownDate.h"
#include "engine/text/Text.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Int64Extension.h"

namespace Corvex::Extension {
namespace {

using namespace std::chrono_literals;
using Date = DateTimeExtension;
using Engine::Clock;

const std::map<std::string, std::string> texts = {
    {"time_day_abb", "d"},
    {"time_hour_abb", "h"},
    {"time_minute_app", "m"},
    {"time_second_abb", "s"},
    {"time_twoUnits", "{0} {1}"},
    {"time_days_abb", "days"},
    {"timeLeft_h_m", "{0}h {1}m"},
    {"chatItem_time_days", "{0} days ago"},
    {"chatItem_time_hours", "{0} hours ago"},
    {"chatItem_time_minutes", "{0} minutes ago"},
    {"chatItem_time_now", "now"},
    {"offer_ends_in_hours_minutes_long", "{0} and {1}"},
};

class DateTime : public testing::Test {
protected:
    void SetUp() override {
        Clock::Stop(now);
        Clock::SetLocalZone("Europe/Berlin");
        Engine::Text::translate = [](const std::string& key) { return texts.at(key); };
    }
    void TearDown() override { Clock::Resume(); }

    const UtcTime now = Date::FromAnalyticsDateString("2024-03-05 12:00:00.4");
};

}  // namespace

TEST_F(DateTime, RemainingTimeIsFormatted) {
    EXPECT_EQ(Date::FormatTimeLeft(now + 26h + 30min), "1d 2h");
    EXPECT_EQ(Date::FormatTimeLeft(now + 59min + 5s), "59m 5s");
    EXPECT_EQ(Date::FormatTimeLeft(now - 5s), "0m 0s");
    EXPECT_EQ(Date::DescribeTimeLeft(now + 2h + 3min), "Ends in 2h 3m");
    const UtcTime never = Int64Extension::ToDateTime(Int64Extension::maxEpochMs, false);
    EXPECT_EQ(Date::FormatTimeLeft(never), "");
    EXPECT_EQ(Date::DescribeTimeLeft(never), "");

    EXPECT_EQ(Date::AsRemainingTimeString(now + 60700ms), "01:01");
    EXPECT_EQ(Date::AsRemainingTimeString(now + 10h), "600:00");
    EXPECT_EQ(Date::AsRemainingTimeString(now - 1h), "00:00");
    EXPECT_EQ(Date::AsRemainingTimeString(-5s, true), "00:00");
    EXPECT_EQ(Date::AsRemainingTimeString(45s, true), "00:45");
    EXPECT_EQ(Date::AsRemainingTimeString(45s, false), "0h 0m");
    EXPECT_EQ(Date::AsRemainingTimeString(50h, true), "3days");
}

TEST_F(DateTime, TimeIsElapsedOnceItsSecondIsOver) {
    EXPECT_FALSE(Date::IsRemainingTimeElapsed(now - 300ms));
    EXPECT_TRUE(Date::IsRemainingTimeElapsed(now - 500ms));
    EXPECT_FALSE(Date::IsRemainingTimeElapsed(std::chrono::sys_days(std::chrono::year(9999) / 12 / 31)));

    EXPECT_TRUE(Date::HasCountdownChangedSince(now + 89min, now - 1h));
    EXPECT_FALSE(Date::HasCountdownChangedSince(now + 89min, now - 10min));
}

TEST_F(DateTime, PreviousTimeOfAScheduleIsFound) {
    const std::tuple<const char*, const char*, std::optional<std::string>> cases[] = {
        {"*/15 * * * *", "2024-03-05 10:07:00", "2024-03-05 10:00:00"},
        {"*/15 * * * *", "2024-03-05 10:15:00", "2024-03-05 10:00:00"},
        {"0 9,10 * * *", "2024-03-05 09:30:00", "2024-03-05 09:00:00"},
        {"0 0 29 2 *", "2024-03-05 00:00:00", "2024-02-29 00:00:00"},
        {"30 8 1-28 12 1", "2024-07-05 00:00:00", "2023-12-25 08:30:00"},   // Mondays in December, more than half a year ago
        {"0 0 31 2 *", "2024-03-05 00:00:00", {}},
    };
    Engine::Log::SetPrinting(false);
    for (auto& [schedule, base, expected] : cases) {
        const auto found =
            Date::GetPreviousOccurrence(Engine::CronSchedule(schedule), Date::FromAnalyticsDateString(base));
        EXPECT_EQ(found ? std::optional(Date::ToAnalyticsDateString(*found)) : std::nullopt, expected) << schedule;
    }
}

TEST_F(DateTime, AnalyticsDatesAreWrittenAndRead) {
    for (const char* text : {"2024-03-05 07:08:09", "2024-03-05 07:08:09.25", "1969-12-31 23:59:59.999"}) {
        EXPECT_EQ(Date::ToAnalyticsDateString(Date::FromAnalyticsDateString(text)), text);
    }
    EXPECT_EQ(Date::FromAnalyticsDateString("2024-03-05 07:08:09.250"),
              Date::FromAnalyticsDateString("2024-03-05 07:08:09.25"));
    for (const char* text :
         {"", "2024-3-5 07:08:09", "2024-02-30 00:00:00", "2024-03-05 07:08:09Z", "2024-03-05 07:08:09.2500"}) {
        EXPECT_THROW(Date::FromAnalyticsDateString(text), std::invalid_argument) << text;
    }
}

TEST_F(DateTime, StoredTimestampsAreConvertedToDates) {
    EXPECT_EQ(Date::ToUnixMS(Date::epochDate - 1900us), -1);
    for (const std::int64_t ms : {1ll, 253402300799998ll}) EXPECT_TRUE(Int64Extension::IsValidEpochMs(ms));
    for (const std::int64_t ms : {0ll, -1ll, 253402300799999ll}) EXPECT_FALSE(Int64Extension::IsValidEpochMs(ms));
    EXPECT_FALSE(Int64Extension::ToValidDateTime(0, false));
    EXPECT_THROW(Int64Extension::ToDateTime(INT64_MAX, false), std::out_of_range);

    const std::int64_t summer = Date::ToUnixMS(Date::FromAnalyticsDateString("2024-07-01 12:00:00"));
    EXPECT_EQ(Int64Extension::ToDateTime(summer, false) - Int64Extension::ToDateTime(summer, true), 2h);
    const std::int64_t justSummer = Date::ToUnixMS(Date::FromAnalyticsDateString("2024-03-31 03:30:00"));
    EXPECT_EQ(Int64Extension::ToDateTime(justSummer, false) - Int64Extension::ToDateTime(justSummer, true), 2h);
}

TEST(ClockTest, TimeZoneFollowsTheDevice) {
    Clock::Stop();
    for (const auto& [zone, passed] :
         {std::pair<std::string, std::chrono::seconds>("Europe/Berlin", 1h), {"Asia/Tokyo", 5s}, {"Asia/Kolkata", -1h}}) {
        setenv("TZ", zone.c_str(), true);
        Clock::Stop(Clock::GetUtc() + passed);   // the clock may change together with the time zone
        Clock::BeginFrame(0.1);
        EXPECT_EQ(Clock::GetLocalZone(), zone);
    }
}

TEST(ClockTest, DeviceClockIsIgnoredOnceTheDateIsKnown) {
    Clock::Stop();
    const auto now = Clock::GetUtc();
    Clock::SetPhoneUtc(now + 48h);
    EXPECT_EQ(Clock::GetUtc(), now + 48h) << "only the device's clock is known";
    Clock::SetPhoneAhead(48h);
    for (const auto ahead : {0h, -3h, 24h * 40}) {
        Clock::SetPhoneUtc(now + ahead);
        EXPECT_EQ(Clock::GetUtc(), now);
    }
    Clock::Advance(60);
    EXPECT_EQ(Clock::GetUtc(), now + 1min);
    EXPECT_EQ(Clock::GetPhoneUtc(), now + 24h * 40 + 1min);

    Clock::Resume();
    EXPECT_LT(std::chrono::abs(Clock::GetUtc() - Clock::GetPhoneUtc()), 1s);
    Clock::SetPhoneAhead(3h);
    EXPECT_LT(std::chrono::abs(Clock::GetUtc() + 3h - Clock::GetPhoneUtc()), 1s);
}

TEST(ClockTest, KnownDateIsRestoredUnlessTheDeviceWasRestarted) {
    Clock::Stop();
    const auto now = Clock::GetUtc();
    EXPECT_EQ(Engine::KnownDate::Write(), "") << "the date isn't known yet";
    Clock::SetPhoneUtc(now + 48h);
    Clock::SetPhoneAhead(48h);
    const std::string known = Engine::KnownDate::Write();

    Clock::SetPhoneAhead({});
    Clock::SetPhoneUtc(now - 3h);
    const std::string damaged = std::string(18, '9') + known.substr(known.find(' '));
    for (const std::string& other : {std::string(), known + "2", std::string("today"), damaged}) Engine::KnownDate::Read(other);
    EXPECT_EQ(Clock::GetUtc(), now - 3h);
    Engine::KnownDate::Read(known);
    EXPECT_EQ(Clock::GetUtc(), now);
}

TEST_F(DateTime, DatesAreRoundedDownToWeeks) {
    EXPECT_EQ(Date::ToAnalyticsDateString(Date::FloorTo(now, 7 * 24h)), "2024-03-04 00:00:00");   // a Monday
    EXPECT_EQ(Date::FloorTo(now, 0s), now);
}

TEST_F(DateTime, PastTimesAreFormattedAsTimeAgo) {
    const std::pair<TimeSpan, const char*> cases[] = {
        {59s, "now"}, {90s, "1 min ago"}, {24h, "24 h ago"}, {36h, "1 d ago"}, {-1h, "now"}};
    for (auto& [passed, text] : cases) EXPECT_EQ(Int64Extension::AsTimeAgo(Date::ToUnixMS(now - passed)), text);
}

}  // namespace Corvex::Extension
