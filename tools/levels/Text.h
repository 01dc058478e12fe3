#pragma once

#include <string_view>
#include <vector>

namespace Levels {

std::string_view Trim(std::string_view text);
std::vector<std::string_view> Split(std::string_view text, char separator);   // each part is trimmed

}  // namespace Levels
