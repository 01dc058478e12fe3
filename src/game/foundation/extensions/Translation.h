#pragma once

#include <map>
#include <string>

#include "game/foundation/extensions/StringExtensions.h"

namespace Corvex {

// The text of a key in the player's language, or else in English; a key without any text stands for itself. The texts of
// a language lie in assets/texts/en and the like, in as many files as there are areas that have some.
std::string Translate(const std::string& key);

// Where that has places {0}, {1} and so on, they are filled.
template <class... T>
std::string Translate(const std::string& key, const T&... arguments) {
    return Extension::StringExtensions::FormatWith(Translate(key), arguments...);
}

void SetTextLanguage(const std::string& culture);   // "de", "pt-BR"; what is shown changes at once
bool HasTexts(const std::string& culture);

// Texts by their keys, for each culture. They come before those of the game, and before earlier ones.
using LanguageTexts = std::map<std::string, std::map<std::string, std::string>>;
void AddTexts(const LanguageTexts& newer);

}  // namespace Corvex
