#pragma once

#include <ranges>
#include <utility>
#include <vector>

#include "engine/core/Generator.h"

namespace Corvex::Extension {

class EnumerableExtensions {
public:
    // Cuts a sequence into groups, each ending with an element that passes the test; the last may end without. Nothing
    // is read before the first group is asked for. A list is copied: give std::views::all(list) to read it in place.
    template <class Sequence, class Predicate, class Group = std::vector<std::ranges::range_value_t<Sequence>>>
    static Engine::Generator<Group> Split(Sequence list, Predicate predicate) {
        Group group;
        for (const auto& element : list) {
            group.push_back(element);
            if (predicate(element)) co_yield std::exchange(group, {});
        }
        if (!group.empty()) co_yield std::move(group);
    }
};

}  // namespace Corvex::Extension
