#pragma once

#include <map>
#include <optional>
#include <string>
#include <type_traits>

#include "game/foundation/extensions/StringExtensions.h"

namespace Corvex {

// Returns the text for `key` in the player's language. If there is no translation, returns the English text. If there is no
// English text either, returns the key. The texts are in assets/texts, which has a folder for each language. All JSON files in
// that folder are read.
std::string Translate(const std::string& key);

// Returns the text for a number. Such a text can have several plural forms. Their keys end with "_one", "_few", "_many" and
// "_other".
std::string TranslateCount(const std::string& key, double count);

// Returns the text for `key`, and replaces its placeholders {0}, {1} and so on with the arguments. The first number among the
// arguments selects the plural form.
template <class... T>
std::string Translate(const std::string& key, const T&... arguments) {
    std::optional<double> firstNumber;
    const auto findFirstNumber = [&](const auto& argument) {
        if constexpr (std::is_arithmetic_v<std::decay_t<decltype(argument)>>) {
            if (!firstNumber) firstNumber = static_cast<double>(argument);
        }
    };
    (findFirstNumber(arguments), ...);   // calls the lambda for each argument
    const std::string text = firstNumber ? TranslateCount(key, *firstNumber) : Translate(key);
    return Extension::StringExtensions::FormatWith(text, arguments...);
}

void SetTextLanguage(const std::string& culture);   // for example "de" or "pt-BR"; also updates visible texts
bool HasTexts(const std::string& culture);

// Adds texts: language -> key -> text. They replace existing texts with the same keys.
using LanguageTexts = std::map<std::string, std::map<std::string, std::string>>;
void AddTexts(const LanguageTexts& added);

}  // namespace Corvex
