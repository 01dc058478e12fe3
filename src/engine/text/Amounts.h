#pragma once

#include <string>

namespace Engine {

// Separates the digits of large numbers with small spaces, in every language. For example, "12500" becomes "12 500". Numbers are
// unchanged if they have fewer than four digits, belong to a word, or come from Text::Escape().
std::string GroupDigits(const std::string& markup);

}  // namespace Engine
