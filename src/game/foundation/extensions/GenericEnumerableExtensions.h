#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <cstdlib>
#include <optional>
#include <random>
#include <ranges>
#include <stdexcept>
#include <utility>
#include <vector>

#include "game/foundation/extensions/Random.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Extension {

// A source of random numbers: the game's own Random, or a generator of the standard library.
template <class T>
concept ChanceSource = std::uniform_random_bit_generator<T> || requires(T& random) {
    { random.Next(0, 1) } -> std::convertible_to<int>;
};

// Helpers for lists. If the result of picking or shuffling must be reproducible, pass a seed or a generator. Otherwise, a shared
// generator is used, which isn't thread-safe.
//
// Don't change how these functions draw and use random numbers. Otherwise, the same seeds would result in different boards.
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
    // Returns a random element, and throws if the list is empty.
    template <class List, ChanceSource Source>
    static std::ranges::range_value_t<List> Random(const List& list, Source& random) {
        // Draws a number even if the list is empty. The same seed must always give the same board, and later draws depend on how
        // many numbers were drawn before.
        const int index = Draw(random, static_cast<int>(std::ranges::size(list)));
        if (std::ranges::empty(list)) throw std::out_of_range("can't pick a random element from an empty list");
        return list[index];
    }

    // Picks a random element and removes it. If the list has several equal elements, the first of them is removed.
    template <class List>
    static std::ranges::range_value_t<List> TakeRandom(List& list) {
        return TakeRandom(list, GetRand());
    }
    // Removes a random element from the list, and returns it.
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
    // Brings the elements into a random order. Each one is swapped with a random element before it, beginning with the last.
    template <class List, ChanceSource Source>
    static List& Shuffle(List& list, Source& random) {
        for (int size = static_cast<int>(std::ranges::size(list)); size > 1; --size) {
            std::swap(list[Draw(random, size)], list[size - 1]);
        }
        return list;
    }

    // Shuffles with std::random_device, so the result isn't reproducible.
    template <class Enumerable>
    static auto ToShuffledList(const Enumerable& enumerable) {
        using List = std::vector<std::ranges::range_value_t<Enumerable>>;
        List list(std::ranges::begin(enumerable), std::ranges::end(enumerable));
        std::ranges::shuffle(list, std::random_device());
        return list;
    }
    template <class Enumerable>
    static auto ToShuffledArray(const Enumerable& enumerable) {
        return ToShuffledList(enumerable);
    }

    // Accepts a collection, or a pointer or std::optional that may be empty.
    template <class Collection>
    static bool IsNullOrEmpty(const Collection& collection) {
        if constexpr (std::ranges::range<Collection>) {
            return std::ranges::empty(collection);
        } else {
            return !collection || std::ranges::empty(*collection);
        }
    }
    template <class Collection>
    static bool IsEmpty(const Collection& collection) {
        return std::ranges::empty(collection);
    }
    template <class List>
    static int LastIndex(const List& list) {
        return Count(list) - 1;
    }
    template <class List>
    static bool InBounds(const List& list, int i) {
        return 0 <= i && i < Count(list);
    }

    template <class List, class T>
    static bool AddIfNotExists(List& list, T&& value) {   // returns false if the list already has the value
        if (std::ranges::find(list, value) != std::ranges::end(list)) return false;
        list.push_back(std::forward<T>(value));
        return true;
    }
    template <class List, class Items>
    static void AddMultiple(List& list, const Items& items) {
        list.insert(list.end(), std::ranges::begin(items), std::ranges::end(items));
    }
    // Removes one element for each item: the first that is equal to the item.
    template <class List, class Items>
    static void BatchRemove(List& list, const Items& items) {
        for (const auto& item : items) {
            const auto found = std::ranges::find(list, item);
            if (found != list.end()) list.erase(found);
        }
    }
    template <class List>
    static std::ranges::range_value_t<List> TakeFirst(List& list) {   // also removes the element; throws if there is none
        auto first = std::move(At(list, 0));
        list.erase(list.begin());
        return first;
    }
    template <class List>
    static void SetToDefault(List& list) {
        std::ranges::fill(list, std::ranges::range_value_t<List>());
    }

    template <class List>
    static List& Swap(List& list, int i, int j) {
        std::swap(At(list, i), At(list, j));
        return list;
    }
    // Swaps the element with its neighbor. At an end of the list, swaps it with the element at the other end.
    template <class List>
    static void MoveElementDown(List& list, int elementIndex) {
        Swap(list, elementIndex, elementIndex == LastIndex(list) ? 0 : elementIndex + 1);
    }
    template <class List>
    static void MoveElementUp(List& list, int elementIndex) {
        Swap(list, elementIndex, elementIndex == 0 ? LastIndex(list) : elementIndex - 1);
    }
    // Rotates the list by one position. Moves the last element to the beginning, or the first one to the end.
    template <class List>
    static List& Shift(List& list, bool forward) {
        At(list, 0);   // throws if the list is empty
        std::ranges::rotate(list, forward ? std::ranges::prev(list.end()) : std::ranges::next(list.begin()));
        return list;
    }

    // Calls `action` for each element, with the element and optionally its index. Returns the collection.
    template <class Enumerable, class Action>
    static Enumerable Foreach(Enumerable&& enumerable, Action&& action) {
        int index = 0;
        for (auto&& element : enumerable) {
            if constexpr (std::invocable<Action&, decltype(element), int>) {
                action(element, index++);
            } else {
                action(element);
            }
        }
        return std::forward<Enumerable>(enumerable);
    }
    // Calls `action` for each element, with the index and optionally the element. Returns the collection.
    template <class Enumerable, class Action>
    static Enumerable For(Enumerable&& enumerable, Action&& action) {
        int index = 0;
        for (auto&& element : enumerable) {
            if constexpr (std::invocable<Action&, int, decltype(element)>) {
                action(index++, element);
            } else {
                action(index++);
            }
        }
        return std::forward<Enumerable>(enumerable);
    }

    template <class Sequence, class T>
    static int IndexOf(const Sequence& sequence, const T& item) {   // returns -1 if there is no such element
        int index = 0;
        for (const auto& element : sequence) {
            if (element == item) return index;
            ++index;
        }
        return -1;
    }
    // If several numbers are equally close, returns the first of them.
    template <class Numbers>
    static int GetClosestTo(const Numbers& numbers, int target) {
        if (std::ranges::empty(numbers)) throw std::invalid_argument("can't find the closest number in an empty list");
        const auto getDistance = [&](int number) { return std::abs(std::int64_t(number) - target); };
        return *std::ranges::min_element(numbers, {}, getDistance);
    }
    // Returns the index of the element whose number is closest to `target`, or -1 if the list is empty. `selector` returns the
    // number of an element. If `greaterOrEqual` is true, only considers numbers from `target` on, and if it is false, only smaller
    // ones. If there are none on that side, considers all numbers.
    template <class Enumerable, class Selector>
    static int NearestIndexTo(const Enumerable& enumerable, const Selector& selector, int target,
                              std::optional<bool> greaterOrEqual = {}) {
        std::vector<int> numbers;
        for (const auto& element : enumerable) numbers.push_back(selector(element));
        if (numbers.empty()) return -1;

        std::vector<int> candidates = numbers;
        if (greaterOrEqual) {
            const auto isOnWrongSide = [&](int number) { return (number >= target) != *greaterOrEqual; };
            std::erase_if(candidates, isOnWrongSide);
        }
        if (candidates.empty()) candidates = numbers;
        return IndexOf(numbers, GetClosestTo(candidates, target));
    }

private:
    template <class List>
    static int Count(const List& list) {
        return static_cast<int>(std::ranges::size(list));
    }
    template <class List>
    static decltype(auto) At(List& list, int index) {
        if (!InBounds(list, index)) throw std::out_of_range("list index out of range");
        return list[index];
    }
    // Returns a random index in a list with `size` elements, or 0 if the list is empty.
    template <class Source>
    static int Draw(Source& random, int size) {
        if constexpr (std::uniform_random_bit_generator<Source>) {
            return std::uniform_int_distribution(0, std::max(size - 1, 0))(random);   // for generators of the standard library
        } else {
            return random.Next(0, size);   // for the game's own Random
        }
    }
};

}  // namespace Corvex::Extension
