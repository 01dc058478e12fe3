#include "engine/core/Enum.h"

#include <algorithm>

#include <fmt/format.h>

namespace Engine {
namespace {

std::optional<std::int64_t> FindValue(const EnumNames& names, auto&& isWanted) {
    const auto found = std::ranges::find_if(names, isWanted);
    return found != names.end() ? std::optional(found->first) : std::nullopt;
}

// Accepts lower-case letters in place of capitals, because JSON files write PowerUpBomb as powerUpBomb.
bool IsSameOrLower(char letter, char inName) {
    return letter == inName || (inName >= 'A' && inName <= 'Z' && letter == inName + ('a' - 'A'));
}

}  // namespace

std::string ToName(std::int64_t value, const EnumNames& names) {
    const auto found = names.lower_bound(value);
    return found != names.end() && found->first == value ? std::string(found->second) : fmt::to_string(value);
}

std::optional<std::int64_t> FromName(std::string_view text, const EnumNames& names) {
    return FindValue(names, [&](const auto& entry) { return entry.second == text; });
}

std::optional<std::int64_t> FindEnumValue(std::string_view text, const EnumNames& names) {
    return FindValue(names, [&](const auto& entry) {
        return std::ranges::equal(text, entry.second, IsSameOrLower) || text == fmt::to_string(entry.first);
    });
}

// Reads the names of an enumeration's values. `list` is the full name of a template function that has all `enumValues` as its
// arguments. The compiler provides it, for example "… values = <Color::Red, Color::Blue, (Color)2>]". Values without a name appear
// as numbers.
//
// Small enumerations can't hold all these values. For example, one with 8 bits turns 256 into 0, so the compiler lists the name of
// 0 twice. `toHeldValue` does the same conversion.
EnumNames ReadEnumNames(std::string_view list, std::int64_t (*toHeldValue)(std::int64_t value)) {
    EnumNames names;
    constexpr std::string_view beforeFirst = "values = <";
    list.remove_prefix(list.find(beforeFirst) + beforeFirst.size());
    for (const std::int64_t value : enumValues) {
        const auto end = list.find_first_of(",>");
        std::string_view name = list.substr(0, end);
        name.remove_prefix(name.find_last_of(":)") + 1);   // "Color::" or "(Color)"
        if (name.ends_with('_')) name.remove_suffix(1);    // the underscore only avoids a clash with a keyword
        const bool isNumber = name[0] <= '9';
        const std::int64_t heldValue = toHeldValue(value);
        const bool isListedAgain = names.contains(heldValue);
        if (!isNumber && !isListedAgain) names.emplace(heldValue, name);
        list.remove_prefix(std::min(end + 2, list.size()));   // also skips ", "
    }
    return names;
}

}  // namespace Engine
