#pragma once

#include <string>

#include "game/foundation/extensions/StringExtensions.h"

namespace Corvex {

// The text of a key in the player's language.
std::string Translate(const std::string& key);

// Where that has places {0}, {1} and so on, they are filled.
template <class... T>
std::string Translate(const std::string& key, const T&... arguments) {
    return Extension::StringExtensions::FormatWith(Translate(key), arguments...);
}

}  // namespace Corvex
