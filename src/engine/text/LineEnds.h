#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace Engine {

// Returns the byte positions where a line may end: after phrases in Japanese, after words in Chinese, after spaces in Korean, and
// after spaces in Russian, except behind short words such as "в". Returns an empty list for other languages, because they need no
// special treatment.
std::vector<std::size_t> FindLineEnds(std::string_view text, std::string_view language);

}  // namespace Engine
