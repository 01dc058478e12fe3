#pragma once

#include <algorithm>
#include <concepts>
#include <random>
#include <ranges>
#include <stdexcept>
#include <utility>

#include "game/foundation/extensions/Random.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Extension {

// What picks can be drawn from: the game's own Random, or a generator of the standard library.
template <class T>
concept ChanceSource = std::uniform_random_bit_generator<T> || requires(T& random) {
    { random.Next(0, 1) } -> std::convertible_to<int>;
};

// Random picks and shuffles. With a seed or a generator they can be repeated, and their draws are a format that boards
// depend on; without, they draw from one generator that all share, on the main thread only.
class GenericEnumerableExtensions {
public:
    static Zuzivaz::Helper::Random& GetRand() {
        static Zuzivaz::Helper::Random rand;
        return rand;
    }

    template <class List>
    static std::ranges::range_value_t<List> Random(const List& list) {
        return Random(list, GetRand());
    }
    template <class List, ChanceSource Source>
    static std::ranges::range_value_t<List> Random(const List& list, Source& random) {
        const int index = Draw(random, static_cast<int>(std::ranges::size(list)));
        if (std::ranges::empty(list)) throw std::out_of_range("a random element of an empty list");
        return list[index];
    }

    // The list loses the first element that equals the one picked, which may stand before it.
    template <class List>
    static std::ranges::range_value_t<List> TakeRandom(List& list) {
        return TakeRandom(list, GetRand());
    }
    template <class List, ChanceSource Source>
    static std::ranges::range_value_t<List> TakeRandom(List& list, Source& random) {
        Assertions::Assert::IsFalse(std::ranges::empty(list));
        auto taken = Random(list, random);
        list.erase(std::ranges::find(list, taken));
        return taken;
    }

    template <class List>
    static List& Shuffle(List& list) {
        return Shuffle(list, GetRand());
    }
    template <class List>
    static List& Shuffle(List& list, std::int32_t seed) {
        Zuzivaz::Helper::Random random(seed);
        return Shuffle(list, random);
    }
    template <class List, ChanceSource Source>
    static List& Shuffle(List& list, Source& random) {
        for (int size = static_cast<int>(std::ranges::size(list)); size > 1; --size) {
            std::swap(list[Draw(random, size)], list[size - 1]);
        }
        return list;
    }

private:
    template <class Source>
    static int Draw(Source& random, int size) {
        if constexpr (std::uniform_random_bit_generator<Source>) {
            return std::uniform_int_distribution(0, std::max(size - 1, 0))(random);
        } else {
            return random.Next(0, size);
        }
    }
};

}  // namespace Corvex::Extension
