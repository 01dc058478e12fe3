#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Enum.h"

namespace Vantor::CommonSdk {

enum class StringCase {
    LowerSnakeCase,   // user_id
    UpperSnakeCase,   // USER_ID
    LowerCamelCase,   // userId
    UpperCamelCase,   // UserId
    CamelSnakeCase,   // User_Id
};

// These functions use Unicode's rules for upper and lower case, regardless of the device's language.
std::vector<std::string> WordBreaks(std::string_view text);   // splits "userId", "user_id" and "user id" into two words
std::string ToCase(std::string_view text, StringCase newCase);
std::optional<StringCase> FindStringCase(std::string_view text);   // empty if the case is unclear, as in "user" or "USER"

// Convert an enum value to its name and back. The name is written in the given case.
template <class E>
std::string WriteEnum(E value, StringCase written) {
    return ToCase(Engine::ToName(value), written);
}
// Returns the enum value with this name. `written` says how the name is written, for example LowerSnakeCase for "user_id". Throws
// if there is no such value. If `isStrict` is true, also throws if the name is written in another way.
template <class E>
E ReadEnum(std::string_view text, StringCase written, bool isStrict = true) {
    if (isStrict && FindStringCase(text) != written) {
        throw std::invalid_argument(fmt::format("{} is not {} format", text, Engine::ToName(written)));
    }
    const auto value = Engine::FromName<E>(ToCase(text, StringCase::UpperCamelCase));
    if (!value) throw std::invalid_argument("unknown value: " + std::string(text));
    return *value;
}

}  // namespace Vantor::CommonSdk
