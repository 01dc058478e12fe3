#pragma once

#include <ranges>
#include <utility>
#include <vector>

#include "engine/core/Generator.h"

namespace Corvex::Extension {

class EnumerableExtensions {
public:
    // Splits a sequence into groups, and yields them one after another. `isLastOfGroup` tells whether a group ends with an element.
    // The sequence is copied, unless it is a view such as std::views::all(list).
    template <class Sequence, class Predicate, class Group = std::vector<std::ranges::range_value_t<Sequence>>>
    static Engine::Generator<Group> Split(Sequence list, Predicate isLastOfGroup) {
        Group group;
        for (const auto& element : list) {
            group.push_back(element);
            if (isLastOfGroup(element)) co_yield std::exchange(group, {});   // empties `group` for the next elements
        }
        if (!group.empty()) co_yield std::move(group);   // the elements after the last complete group
    }
};

}  // namespace Corvex::Extension
