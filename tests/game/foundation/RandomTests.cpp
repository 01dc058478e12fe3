#include "game/foundation/extensions/Random.h"

#include <gtest/gtest.h>

#include <limits>
#include <vector>

using Corvex::Zuzivaz::Helper::Random;

constexpr std::int32_t lowest = std::numeric_limits<std::int32_t>::min();
constexpr std::int32_t highest = std::numeric_limits<std::int32_t>::max();

template <class Draw>
static auto Take(int count, int seed, Draw draw) {
    Random random(seed);
    std::vector<decltype(draw(random))> values;
    for (int i = 0; i < count; ++i) values.push_back(draw(random));
    return values;
}

TEST(Random, SeedDeterminesTheSequence) {
    const struct {
        std::int32_t seed;
        std::vector<std::int32_t> values;
    } cases[] = {
        {0, {1559595546, 1755192844, 1649316166}},
        {42, {1434747710, 302596119, 269548474}},
        {1, {534011718, 237820880, 1002897798}},
        {-1, {534011718, 237820880, 1002897798}},
        {highest, {1559595546, 1755192844, 1649316172}},
        {lowest, {1559595546, 1755192844, 1649316172}},
    };
    for (auto& [seed, values] : cases) {
        EXPECT_EQ(Take(3, seed, [](Random& random) { return random.Next(); }), values) << seed;
    }
}

TEST(Random, ValuesAreScaledToTheRequestedRange) {
    EXPECT_EQ(Take(2, 0, [](Random& random) { return random.NextDouble(); }),
              (std::vector{0.7262432699679598, 0.8173253595909687}));
    EXPECT_EQ(Take(5, 0, [](Random& random) { return random.Next(100); }), (std::vector{72, 81, 76, 55, 20}));
    EXPECT_EQ(Take(5, 0, [](Random& random) { return random.Next(10, 20); }), (std::vector{17, 18, 17, 15, 12}));
    EXPECT_EQ(Take(3, 0, [](Random& random) { return random.Next(lowest, highest); }),
              (std::vector{-1559595548, 1649316165, 442452828}));
}

TEST(Random, OnlyValidDrawsAdvanceTheSequence) {
    Random random(0);
    EXPECT_EQ(random.Next(0), 0);
    EXPECT_EQ(random.Next(7, 7), 7);
    EXPECT_THROW(random.Next(-1), std::runtime_error);
    EXPECT_THROW(random.Next(2, 1), std::runtime_error);
    random.NextBytes({});
    EXPECT_EQ(random.Next(), 1649316166);
}
