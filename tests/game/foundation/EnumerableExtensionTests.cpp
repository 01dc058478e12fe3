#include <gtest/gtest.h>

#include "game/foundation/extensions/EnumerableExtensions.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"

using Corvex::Extension::EnumerableExtensions;
using Corvex::Zuzivaz::Helper::Random;
using Lists = Corvex::Extension::GenericEnumerableExtensions;

// A random generator that returns the given numbers.
struct Script {
    std::vector<int> draws;
    std::vector<int> sizes = {};

    int Next(int low, int high) {
        sizes.push_back(high - low);
        return draws.at(sizes.size() - 1);
    }
};

TEST(EnumerableExtensions, ShuffleGoesFromTheLastPlaceToTheFirst) {
    Script script{.draws = {1, 0, 1}};
    std::vector list = {1, 2, 3, 4};
    EXPECT_EQ(Lists::Shuffle(list, script), (std::vector{3, 4, 1, 2}));
    EXPECT_EQ(script.sizes, (std::vector{4, 3, 2}));
}

TEST(EnumerableExtensions, ShuffleGivesTheSameOrderForTheSameSeed) {
    std::vector list = {1, 2, 3, 4, 5, 6, 7, 8}, other = list;
    Random random(5);
    EXPECT_EQ(Lists::Shuffle(list, random), Lists::Shuffle(other, 5));

    std::vector single = {1};
    Random untouched(5), fresh(5);
    Lists::Shuffle(single, untouched);
    EXPECT_EQ(untouched.Next(), fresh.Next());

    std::mt19937 standard;
    EXPECT_EQ(std::ranges::count(Lists::Shuffle(list, standard), 8), 1);
}

TEST(EnumerableExtensions, TakeRandomRemovesTheFirstEqualElement) {
    Script script{.draws = {2}};
    std::vector<std::string> list = {"A", "B", "A"};
    EXPECT_EQ(Lists::TakeRandom(list, script), "A");
    EXPECT_EQ(list, (std::vector<std::string>{"B", "A"}));

    std::vector<int> empty;
    Engine::Log::SetPrinting(false);
    EXPECT_THROW(Lists::TakeRandom(empty), std::out_of_range);
}

TEST(EnumerableExtensions, NearestIndexPrefersTheRequestedSide) {
    const struct {
        std::vector<int> values;
        std::optional<bool> greaterOrEqual;
        int index;
    } cases[] = {
        {{3, 7}, {}, 0}, {{3, 7}, false, 0}, {{3, 7}, true, 1}, {{9, 1, 9}, true, 0}, {{1, 2}, true, 1}, {{}, {}, -1},
    };
    for (auto& [values, greaterOrEqual, index] : cases) {
        EXPECT_EQ(Lists::NearestIndexTo(values, [](int value) { return value; }, 5, greaterOrEqual), index);
    }
}

TEST(EnumerableExtensions, MovedElementsWrapAroundTheEndsOfTheList) {
    std::vector list = {'a', 'b', 'c'};
    EXPECT_EQ(Lists::Shift(list, true), (std::vector{'c', 'a', 'b'}));
    EXPECT_EQ(Lists::Shift(list, false), (std::vector{'a', 'b', 'c'}));
    Lists::MoveElementDown(list, 2);
    EXPECT_EQ(list, (std::vector{'c', 'b', 'a'}));
    Lists::MoveElementUp(list, 0);
    EXPECT_EQ(list, (std::vector{'a', 'b', 'c'}));
}

TEST(EnumerableExtensions, ListsAreEditedByEquality) {
    std::vector list = {1, 2, 1, 3};
    EXPECT_FALSE(Lists::AddIfNotExists(list, 3));
    Lists::BatchRemove(list, std::vector{1, 9, 2});
    EXPECT_EQ(list, (std::vector{1, 3}));
    EXPECT_EQ(Lists::TakeFirst(list), 1);

    int sum = 0;
    Lists::Foreach(list, [&](int& element, int index) { sum += element++ + index; });
    Lists::For(list, [&](int index) { sum += index; });
    EXPECT_EQ(sum, 3);
    EXPECT_EQ(list, std::vector{4});
}

TEST(EnumerableExtensions, SplitEndsEachGroupAtAMark) {
    const struct {
        std::string text;
        std::vector<std::string> groups;
    } cases[] = {{"12X3X", {"12X", "3X"}}, {"12", {"12"}}, {"XX", {"X", "X"}}, {"", {}}};
    for (auto& [text, expected] : cases) {
        auto groups = EnumerableExtensions::Split(text, [](char c) { return c == 'X'; });
        std::vector<std::string> found;
        while (groups.Advance()) found.emplace_back(groups.GetCurrent().begin(), groups.GetCurrent().end());
        EXPECT_EQ(found, expected);
    }
}
