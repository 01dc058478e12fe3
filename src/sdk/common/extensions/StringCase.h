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

// Letters are what Unicode says, whatever language the device speaks.
std::vector<std::string> WordBreaks(std::string_view text);   // "userId", "user_id" and "user id" have the same two
std::string ToCase(std::string_view text, StringCase to);
std::optional<StringCase> FindStringCase(std::string_view text);   // none of a single word, unless it is "Like" this

// An enumeration by the names of its values, in the case in which others write them.
template <class E>
std::string WriteEnum(E value, StringCase written) {
    return ToCase(Engine::ToName(value), written);
}
template <class E>
E ReadEnum(std::string_view text, StringCase written, bool isStrict = true) {
    if (isStrict && FindStringCase(text) != written) {
        throw std::invalid_argument(fmt::format("{} is not {} format", text, Engine::ToName(written)));
    }
    const auto value = Engine::FromName<E>(ToCase(text, StringCase::UpperCamelCase));
    if (!value) throw std::invalid_argument("no such value: " + std::string(text));
    return *value;
}

}  // namespace Vantor::CommonSdk
