#include <set>

#include <gtest/gtest.h>

#include "services/Durations.h"
#include "services/people/Crowd.h"
#include "services/people/Nation.h"

namespace Services {

constexpr std::int64_t someDay = 20'000 * day + 15 * hour;   // a day in 2024

TEST(PeopleTest, SimulatedPlayersAreReproducibleAndHaveUniqueIds) {
    const Crowd& crowd = Crowd::Get();
    const auto tell = [&](int seat, std::int64_t time) {
        const Fellow bot = crowd.GetBot(seat, time);
        return fmt::format("{} {} {} {}", bot.GetId(), bot.GetName(), bot.CountWonLevels(time),
                           bot.GetLastSeen(time));
    };
    std::vector<std::string> told;
    for (int seat = 0; seat < crowd.GetSeatCount(); seat += 50) told.push_back(tell(seat, someDay));
    for (int seat = 0; seat < crowd.GetSeatCount(); seat += 50) tell(seat, someDay + 900 * day);
    for (int seat = 0, i = 0; seat < crowd.GetSeatCount(); seat += 50) EXPECT_EQ(tell(seat, someDay), told[i++]);

    std::set<std::string> ids;
    for (int seat = 0; seat < crowd.GetSeatCount(); ++seat) {
        const std::string id = crowd.GetBot(seat, someDay).GetId();
        ids.insert(id);
        ASSERT_TRUE(crowd.Find(id));
        EXPECT_EQ(crowd.Find(id)->GetSeat(), seat);
    }
    EXPECT_EQ(std::ssize(ids), crowd.GetSeatCount());
    EXPECT_FALSE(crowd.Find("phone"));
    EXPECT_FALSE(crowd.Find("00000000-0000-4000-a000-000000000000"));
}

TEST(PeopleTest, SimulatedPlayersAreAtEveryLevelForTenYears) {
    constexpr int levelsPerCity = 60, cities = 4, minCount = 150;
    const Crowd& crowd = Crowd::Get();
    for (int year = 0; year <= 10; ++year) {
        const std::int64_t time = someDay + year * 365 * day;
        std::vector<int> counts(cities + 1);
        int beginners = 0;
        for (int seat = 0; seat < crowd.GetSeatCount(); ++seat) {
            const Fellow bot = crowd.GetBot(seat, time);
            if (!bot.IsActive(time)) continue;
            const int levels = bot.CountWonLevels(time);
            ++counts[std::min(levels / levelsPerCity, cities)];
            beginners += levels < 10;
        }
        for (const int count : counts) EXPECT_GT(count, minCount) << "in year " << year;
        EXPECT_GT(beginners, 30);
    }
}

TEST(PeopleTest, SimulatedPlayersPlayDuringTheDayInTheirTimeZone) {
    const Crowd& crowd = Crowd::Get();
    int days = 0, daysOff = 0, usual = 0;
    for (int seat = 0; seat < crowd.GetSeatCount(); seat += 25) {
        const Fellow bot = crowd.GetBot(seat, someDay);
        const std::int64_t zone = bot.GetNation().hours * hour, midnight = someDay / day * day - zone;
        if (bot.GetFacebookFriend() || !bot.IsActive(midnight - 7 * day) || !bot.IsActive(midnight + day)) continue;
        for (int i = 0; i < 7; ++i) {
            const std::int64_t begin = midnight - i * day;
            EXPECT_EQ(bot.CountWonLevels(begin, begin + 5 * hour), 0) << bot.GetName() << " plays at night";
            const int levels = bot.CountWonLevels(begin, begin + day);
            ++days;
            daysOff += levels == 0;
            usual += levels <= 30;
        }
        const std::int64_t seen = bot.GetLastSeen(someDay);
        EXPECT_LE(seen, someDay);
        EXPECT_EQ(bot.CountWonLevels(seen, someDay), 0);
        EXPECT_TRUE(bot.IsAwake(seen) || bot.IsAwake(seen - hour));
    }
    EXPECT_GT(daysOff, days / 20);
    EXPECT_LT(daysOff, days / 2);
    EXPECT_GT(usual, days * 97 / 100);
}

TEST(PeopleTest, SimulatedPlayersReachEachLevelAtTheReportedTime) {
    for (int seat = 0; seat < 5000; seat += 97) {
        const Fellow bot = Crowd::Get().GetBot(seat, someDay);
        for (const int level : {1, 24, 60, 240}) {
            const std::int64_t time = bot.FindTimeOfWin(level);
            if (time == Fellow::never) continue;
            EXPECT_GE(bot.CountWonLevels(time), level);
            EXPECT_LT(bot.CountWonLevels(time - 2 * minute), level);
        }
    }
}

}  // namespace Services
