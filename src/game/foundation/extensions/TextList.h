#pragma once

#include <string>
#include <utility>
#include <vector>

namespace Corvex {

// All texts whose keys begin so, as the player's language sorts them: {"Countries/JP", "Japan"} and the others.
std::vector<std::pair<std::string, std::string>> FindTexts(const std::string& prefix);

}  // namespace Corvex
