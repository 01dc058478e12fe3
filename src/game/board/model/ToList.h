#pragma once

#include <ranges>
#include <vector>

namespace Corvex::Zuzivaz {

// Copies the result of a query into a vector, so that you can change the board while you iterate over the tiles.
template <class Query>
auto ToList(Query&& query) {
    std::vector<std::ranges::range_value_t<Query>> list;
    for (auto&& item : query) list.push_back(item);
    return list;
}

}  // namespace Corvex::Zuzivaz
