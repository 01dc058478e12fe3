#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <limits>
#include <optional>
#include <random>
#include <ranges>
#include <stdexcept>
#include <utility>
#include <vector>

#include "game/foundation/extensions/GenericEnumerableExtensions.h"

namespace Corvex::Extension {

// Editing, walking and searching lists. Its picks and shuffles draw from a new generator each time, seeded from the
// clock: two within one millisecond are the same. GenericEnumerableExtensions draws from a shared or a seeded one.
class GenericEnumerableExtension {
public:
    // A collection, or a pointer or optional that may hold none.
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
    static bool AddIfNotExists(List& list, T&& value) {
        if (std::ranges::find(list, value) != std::ranges::end(list)) return false;
        list.push_back(std::forward<T>(value));
        return true;
    }
    template <class List, class Items>
    static void AddMultiple(List& list, const Items& items) {
        list.insert(list.end(), std::ranges::begin(items), std::ranges::end(items));
    }
    // Each item takes the first element that equals it.
    template <class List, class Items>
    static void BatchRemove(List& list, const Items& items) {
        for (const auto& item : items) {
            const auto found = std::ranges::find(list, item);
            if (found != list.end()) list.erase(found);
        }
    }
    template <class List>
    static std::ranges::range_value_t<List> TakeFirst(List& list) {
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
    // At either end, an element trades places with the one at the other end.
    template <class List>
    static void MoveElementDown(List& list, int elementIndex) {
        Swap(list, elementIndex, elementIndex == LastIndex(list) ? 0 : elementIndex + 1);
    }
    template <class List>
    static void MoveElementUp(List& list, int elementIndex) {
        Swap(list, elementIndex, elementIndex == 0 ? LastIndex(list) : elementIndex - 1);
    }
    // Rotates by one place.
    template <class List>
    static List& Shift(List& list, bool forward) {
        At(list, 0);
        std::ranges::rotate(list, forward ? std::ranges::prev(list.end()) : std::ranges::next(list.begin()));
        return list;
    }

    template <class List>
    static std::ranges::range_value_t<List> RandomElement(const List& list) {
        Zuzivaz::Helper::Random random;
        return RandomElement(list, random);
    }
    template <class List, ChanceSource Source>
    static std::ranges::range_value_t<List> RandomElement(const List& list, Source& rand) {
        return GenericEnumerableExtensions::Random(list, rand);
    }
    template <class List>
    static void Shuffle(List& list) {
        Zuzivaz::Helper::Random random;
        GenericEnumerableExtensions::Shuffle(list, random);
    }
    // In an order that no seed can bring back.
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

    // The action takes the element, or the element and its index.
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
    // The action takes the index, or the index and the element.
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
    static int IndexOf(const Sequence& sequence, const T& item) {
        int index = 0;
        for (const auto& element : sequence) {
            if (element == item) return index;
            ++index;
        }
        return -1;
    }
    // The first of those with the smallest difference.
    template <class Numbers>
    static int GetClosestTo(const Numbers& numbers, int target) {
        if (std::ranges::empty(numbers)) throw std::invalid_argument("the closest number of none");
        const auto getDistance = [&](int number) { return std::abs(std::int64_t(number) - target); };
        return *std::ranges::min_element(numbers, {}, getDistance);
    }
    // The index of the element whose number is closest, if possible among those at or above the target, or below it.
    template <class Enumerable, class Selector>
    static int NearestIndexTo(const Enumerable& enumerable, const Selector& selector, int target,
                              std::optional<bool> greaterOrEqual = {}) {
        std::vector<int> values;
        for (const auto& element : enumerable) values.push_back(selector(element));
        if (values.empty()) return -1;

        std::vector<int> candidates = values;
        if (greaterOrEqual) std::erase_if(candidates, [&](int value) { return (value >= target) != *greaterOrEqual; });
        return IndexOf(values, GetClosestTo(candidates.empty() ? values : candidates, target));
    }

private:
    template <class List>
    static int Count(const List& list) {
        return static_cast<int>(std::ranges::size(list));
    }
    template <class List>
    static decltype(auto) At(List& list, int index) {
        if (!InBounds(list, index)) throw std::out_of_range("an element outside the list");
        return list[index];
    }
};

}  // namespace Corvex::Extension
