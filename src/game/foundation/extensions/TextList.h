#pragma once

#include <string>
#include <utility>
#include <vector>

namespace Corvex {

// Returns the keys and translations of all texts whose keys start with `prefix`, for example {"Countries/JP", "Japan"}.
// They are sorted by translation, according to the player's language.
std::vector<std::pair<std::string, std::string>> FindTexts(const std::string& prefix);

}  // namespace Corvex
