#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// Behind which bytes a reader expects a line to end, where that isn't after any letter or blank: in Japanese behind a phrase, in
// Chinese behind a word, in Korean at a space. Empty for other languages.
std::vector<std::size_t> FindLineEnds(std::string_view text, std::string_view language);

}  // namespace Engine
