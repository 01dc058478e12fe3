#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

std::string_view Trim(std::string_view text);                                // removes white space at both ends
std::vector<std::string_view> Split(std::string_view text, char separator);  // trims the parts; some may be empty
std::string ToLower(std::string_view text);                                  // changes only ASCII letters

}  // namespace Engine
