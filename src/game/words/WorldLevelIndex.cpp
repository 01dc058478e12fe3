#include "game/words/WorldLevelIndex.h"

#include <charconv>
#include <ranges>
#include <vector>

#include <fmt/format.h>

#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

namespace {

// Reads the index of a city or a level. Reports an invalid number and returns 0 instead.
int ReadIndex(std::string_view text) {
    int index = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), index);
    const bool isNumber = error == std::errc() && end == text.data() + text.size();
    Assert::IsTrue(isNumber, "parsed");
    return isNumber ? index : 0;
}

}  // namespace

// Reads the position of a level. For example, "2_17" is the level with index 17 in the city with index 2.
WorldLevelIndex WorldLevelIndex::Parse(const std::string& text) {
    std::vector<std::string> indices;
    for (const auto part : std::views::split(text, '_')) indices.emplace_back(part.begin(), part.end());
    // Further parts are only reported, but if one is missing, at() throws an exception. The message is a fixed text for logs.
    Assert::AreEqual(2, indices.size(), "stringParts != null && stringParts.Length == 2");
    return {ReadIndex(indices.at(0)), ReadIndex(indices.at(1))};
}

std::string WorldLevelIndex::ToString() const { return fmt::format("{}_{}", worldIndex, levelIndex); }

}  // namespace Corvex
