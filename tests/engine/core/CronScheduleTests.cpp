#include "engine/core/CronSchedule.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

UtcTime Parse(const char* text) {
    std::tm time = {};
    strptime(text, "%Y-%m-%d %H:%M:%S", &time);
    return UtcTime(std::chrono::seconds(timegm(&time)));
}

std::string GetNext(const char* schedule, const char* after) {
    const auto next = CronSchedule(schedule).GetNext(Parse(after));
    if (!next) return "none";
    const std::time_t time = std::chrono::system_clock::to_time_t(*next);
    char text[32];
    std::strftime(text, sizeof(text), "%Y-%m-%d %H:%M", std::gmtime(&time));
    return text;
}

}  // namespace

TEST(CronSchedule, NextTimeFollowsTheSchedule) {
    const char* const cases[][3] = {
        {"*/15 * * * *", "2024-03-05 10:07:00", "2024-03-05 10:15"},
        {"*/15 * * * *", "2024-03-05 10:15:00", "2024-03-05 10:30"},
        {"*/15 * * * *", "2024-03-05 10:14:59", "2024-03-05 10:15"},
        {"30 9-17/4 * * *", "2024-03-05 09:30:00", "2024-03-05 13:30"},
        {"0 10 * * mon-fri", "2024-03-08 10:00:00", "2024-03-11 10:00"},
        {"0 0 * * FRI-SUN", "2024-03-11 00:00:00", "2024-03-15 00:00"},
        {"0 0 * * 7", "2024-03-11 00:00:00", "2024-03-17 00:00"},
        {"0 0 L * *", "2024-02-01 00:00:00", "2024-02-29 00:00"},
        {"0 0 L-1 * *", "2024-02-01 00:00:00", "2024-02-28 00:00"},
        {"0 0 * * FRIL", "2024-03-01 00:00:00", "2024-03-29 00:00"},
        {"0 0 * * 2#1,2#3", "2024-03-05 00:00:00", "2024-03-19 00:00"},
        {"0 0 1-7 * MON", "2024-03-05 00:00:00", "2024-04-01 00:00"},
        {"0 12 29 FEB *", "2024-03-01 00:00:00", "2028-02-29 12:00"},
        {"@monthly", "2024-12-05 00:00:00", "2025-01-01 00:00"},
        {"0 0 31 2 *", "2024-03-01 00:00:00", "none"},
    };
    for (auto& [schedule, after, expected] : cases) EXPECT_EQ(GetNext(schedule, after), expected) << schedule;
}

TEST(CronSchedule, InvalidSchedulesAreRejected) {
    for (const char* text : {"", "* * * *", "* * * * * *", "60 * * * *", "a * * * *", "*/0 * * * *", "1- * * * *",
                             "* * * * FRI#6", "@often"}) {
        EXPECT_THROW(CronSchedule{text}, std::invalid_argument) << text;
    }
}

}  // namespace Engine
