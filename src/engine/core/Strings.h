#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

std::string_view Trim(std::string_view text);                                // without blanks around it
std::vector<std::string_view> Split(std::string_view text, char separator);  // trimmed; some may be empty
std::string ToLower(std::string_view text);                                  // of ASCII letters; the others stay

}  // namespace Engine
