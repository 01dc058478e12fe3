#pragma once

#include <ranges>
#include <utility>
#include <vector>

#include "engine/core/Generator.h"

namespace Corvex::Extension {

class EnumerableExtensions {
public:
    // Splits a sequence into groups. Each group ends with an element for which `predicate` is true, except perhaps the
    // last. The sequence is copied, unless it is a view such as std::views::all(list). Elements are only read when the
    // next group is requested.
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
