#pragma once

#include <map>
#include <string_view>

namespace Corvex {

enum class OfferType { Standard, Ladder, PageLadder, Immediate, CityPassImmediate };
inline std::map<std::string_view, OfferType> GetAliases(OfferType) { return {{"Conditional", OfferType::Standard}}; }

}  // namespace Corvex
