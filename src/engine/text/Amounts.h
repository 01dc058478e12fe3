#pragma once

#include <string>

namespace Engine {

// Numbers of four and more digits in a marked text as the language writes them that texts are laid out in: "12500" is "12,500" for
// some readers and "12 500" for others. What belongs to a word or an escaped text stays as it is.
std::string GroupDigits(const std::string& markup);

}  // namespace Engine
