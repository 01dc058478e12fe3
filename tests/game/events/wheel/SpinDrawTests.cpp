#include "game/events/wheel/SpinDraw.h"

#include "game/config/ConfigTest.h"
#include "game/state/events/LuckyWheelSetting.h"

namespace Corvex {

using Wheel = LuckyWheelSetting::Wheel;

class SpinDrawTest : public ConfigTest {
protected:
    LuckyWheel GetWheel(int numericId) {
        for (const Engine::Json& entry : config->GetGameConfiguration()->events) {
            const auto wheel = std::dynamic_pointer_cast<LuckyWheel>(CorvexEvent::Read(entry));
            if (wheel && wheel->numericId == numericId) return *wheel;
        }
        throw std::out_of_range("no such wheel");
    }

    // Makes a wheel with the bundles prize0, prize1, … `rewards` has the position and the chance of each of them.
    LuckyWheel MakeWheel(int wedgeAmount, const std::vector<std::pair<int, const char*>>& rewards) {
        LuckyWheel wheel;
        wheel.wedgeAmount = wedgeAmount;
        for (int i = 0; i < std::ssize(rewards); ++i) {
            const std::string id = fmt::format("prize{}", i);
            config->GetGameConfiguration()->bundles.emplace_back().id = id;
            wheel.rewards.push_back({.bundleId = id, .position = rewards[i].first, .possibility = rewards[i].second});
        }
        config->GetGameConfiguration()->PrepareData();
        return wheel;
    }
};

// The date decides which wedge wins. Over all dates, each wedge must win as often as configured. On the golden wheel, the
// multiplier must not depend on the prize.
TEST_F(SpinDrawTest, EachWedgeWinsAsOftenAsConfigured) {
    constexpr double tolerance = 0.5, percent = 100.0 / LuckyWheelSetting::dayCount;
    const LuckyWheel normal = GetWheel(500), golden = GetWheel(normal.superLuckyWheelId);
    std::map<int, int> free, paid, inner;
    std::map<std::pair<int, int>, int> together;
    for (int day = 0; day < LuckyWheelSetting::dayCount; ++day) {
        const int prize = SpinDraw(golden, LuckyWheelSetting::GetSeed(Wheel::Golden, day)).winIndex;
        const int factor = SpinDraw(golden, LuckyWheelSetting::GetSeed(Wheel::Multiplier, day)).winIndex;
        ++free[SpinDraw(normal, LuckyWheelSetting::GetSeed(Wheel::Normal, day)).winIndex];
        ++paid[prize], ++inner[factor], ++together[{prize, factor}];
    }
    const auto getChance = [](const LuckyWheel& wheel, int wedge) { return std::stod(wheel.rewards[wedge].possibility); };
    for (int wedge = 0; wedge < normal.wedgeAmount; ++wedge) {
        EXPECT_NEAR(free[wedge] * percent, getChance(normal, wedge), tolerance) << wedge;
        EXPECT_NEAR(paid[wedge] * percent, getChance(golden, wedge), tolerance) << wedge;
        EXPECT_NEAR(inner[wedge] * percent, getChance(golden, wedge), tolerance) << wedge;
        for (int factor = 0; factor < golden.wedgeAmount; ++factor) {
            const double chance = getChance(golden, wedge) * getChance(golden, factor) / 100;
            EXPECT_NEAR(together[std::pair(wedge, factor)] * percent, chance, 0.1) << wedge << " times " << factor;
        }
    }
}

TEST_F(SpinDrawTest, RewardsWithoutAPositionTakeTheFreeWedges) {
    const LuckyWheel wheel = MakeWheel(4, {{2, "10%"}, {-1, "20"}, {-1, "70%"}, {-1, "?"}, {2, "9"}, {7, "9"}});
    const SpinDraw draw(wheel, 123401), again(wheel, 123401);
    std::set<std::string> prizes;
    for (int i = 0; i < 4; ++i) {
        ASSERT_TRUE(draw.wedges[i]) << i;
        prizes.insert(draw.wedges[i]->bundleId);
        EXPECT_EQ(draw.wedges[i]->bundleId, again.wedges[i]->bundleId);
    }
    EXPECT_EQ(draw.wedges[2]->bundleId, "prize0");
    EXPECT_EQ(prizes, (std::set<std::string>{"prize0", "prize1", "prize2", "prize3"}));
    EXPECT_EQ(draw.winIndex, again.winIndex);
}

TEST_F(SpinDrawTest, AnEmptyWedgeNeverWins) {
    LuckyWheel wheel = MakeWheel(4, {{0, "50"}, {1, "20"}, {3, "30"}});
    wheel.rewards[0].bundleId = "gone";
    for (int seed = 0; seed < 500; ++seed) {
        const SpinDraw draw(wheel, seed);
        ASSERT_TRUE(draw.winIndex == 1 || draw.winIndex == 3) << seed;
        ASSERT_TRUE(draw.respinIndex == 4 - draw.winIndex) << seed;
    }
    EXPECT_TRUE(SpinDraw(LuckyWheel(), 1).wedges.empty());
}

// There is no second spin after the jackpot.
TEST_F(SpinDrawTest, SecondSpinWinsAnotherPrize) {
    LuckyWheel wheel = MakeWheel(3, {{0, "30"}, {1, "30"}, {2, "40"}});
    wheel.rewards[1].wedgeType = LuckyWheel::WedgeType::White;
    for (int seed = 0; seed < 500; ++seed) {
        const SpinDraw draw(wheel, seed);
        ASSERT_EQ(draw.respinIndex == -1, draw.winIndex == 1) << seed;
        ASSERT_NE(draw.respinIndex, draw.winIndex) << seed;
    }
}

}  // namespace Corvex
