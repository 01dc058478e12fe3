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

// Removes the first value from a list such as "Color::Red, Color::Blue, (Color)2>", and returns its name: "Red". If the value has
// no name, returns its number: "2".
std::string_view TakeFirstName(std::string_view& list) {
    const auto end = list.find_first_of(",>");
    std::string_view name = list.substr(0, end);
    list.remove_prefix(std::min(end + 2, list.size()));   // also skips ", "
    name.remove_prefix(name.find_last_of(":)") + 1);      // skips "Color::" or "(Color)"
    if (name.ends_with('_')) name.remove_suffix(1);       // the underscore only avoids a clash with a keyword
    return name;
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

// C++ can't list the names of an enumeration's values. But the compiler can write the numbers in `enumValues` as values of the
// enumeration, in a text such as "… values = <Color::Red, Color::Blue, (Color)2>]". This function reads the names from that text.
//
// `toHeldValue` converts a number to the enumeration and back. A small enumeration can't hold every number.
EnumNames ReadEnumNames(std::string_view list, std::int64_t (*toHeldValue)(std::int64_t value)) {
    constexpr std::string_view beforeFirst = "values = <";
    list.remove_prefix(list.find(beforeFirst) + beforeFirst.size());
    EnumNames names;
    for (const std::int64_t value : enumValues) {
        const std::string_view name = TakeFirstName(list);
        const bool hasName = name[0] > '9';   // otherwise, this is a number
        // An enumeration with 8 bits turns 256 into 0, for example. The compiler then writes the name of 0 again.
        const std::int64_t heldValue = toHeldValue(value);
        const bool isRepeated = names.contains(heldValue);
        if (hasName && !isRepeated) names.emplace(heldValue, name);
    }
    return names;
}

}  // namespace Engine
