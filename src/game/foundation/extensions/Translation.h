#pragma once

#include <map>
#include <optional>
#include <string>
#include <type_traits>

#include "game/foundation/extensions/StringExtensions.h"

namespace Corvex {

// The text of a key in the player's language, or else in English; a key without any text stands for itself. The texts of
// a language lie in assets/texts/en and the like, in as many files as there are areas that have some.
std::string Translate(const std::string& key);

// Where that has places {0}, {1} and so on, they are filled. A text may have a form for each kind of number that the language
// knows, "key_one", "key_few", "key_many" and "key_other", in place of "key": the first number of the arguments chooses.
std::string TranslateCount(const std::string& key, double count);
template <class... T>
std::string Translate(const std::string& key, const T&... arguments) {
    std::optional<double> count;
    const auto look = [&](const auto& argument) {
        if constexpr (std::is_arithmetic_v<std::decay_t<decltype(argument)>>) count = count.value_or(static_cast<double>(argument));
    };
    (look(arguments), ...);
    return Extension::StringExtensions::FormatWith(count ? TranslateCount(key, *count) : Translate(key), arguments...);
}

void SetTextLanguage(const std::string& culture);   // "de", "pt-BR"; what is shown changes at once
bool HasTexts(const std::string& culture);

// Texts by their keys, for each culture. They come before those of the game, and before earlier ones.
using LanguageTexts = std::map<std::string, std::map<std::string, std::string>>;
void AddTexts(const LanguageTexts& added);

}  // namespace Corvex
