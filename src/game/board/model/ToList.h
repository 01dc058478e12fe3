#pragma once

#include <ranges>
#include <vector>

namespace Corvex::Zuzivaz {

// Copies what a query of the board yields, so that the board can change while the copy is walked.
template <class Query>
auto ToList(Query&& query) {
    std::vector<std::ranges::range_value_t<Query>> list;
    for (auto&& item : query) list.push_back(item);
    return list;
}

}  // namespace Corvex::Zuzivaz
