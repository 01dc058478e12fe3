#include "game/foundation/extensions/Translation.h"

#include <algorithm>
#include <map>

#include <nlohmann/json.hpp>
#include <unicode/coll.h>
#include <unicode/plurrule.h>

#include "engine/core/AuthoredJson.h"
#include "engine/core/Log.h"
#include "engine/platform/Resources.h"
#include "engine/text/Text.h"
#include "game/foundation/extensions/TextList.h"

namespace Corvex {
namespace {

using Texts = std::map<std::string, std::string>;

// Reads all texts of a language from its folder. If a file has a syntax error, only the texts before the error are used.
Texts ReadTexts(const std::string& language) {
    Engine::AuthoredJson authored;
    for (const std::string& path : Engine::Resources::List("texts/" + language, ".json")) {
        authored.Read(path, Engine::Resources::ReadText(path).value_or(""));
    }
    Texts texts;
    for (const auto& [key, text] : authored.Get().items()) {
        if (text.is_string()) {
            texts.emplace(key, text);
        } else {
            authored.Report(key, "must be a text");
        }
    }
    for (const std::string& mistake : authored.GetMistakes()) Engine::Log::Error("{}", mistake);
    return texts;
}

std::map<std::string, Texts> loadedTexts;   // all languages whose texts were loaded
LanguageTexts addedTexts;                  // from AddTexts(); these texts replace the built-in ones

// Returns all texts of a language. Reads them when they are needed for the first time.
const Texts& GetTexts(const std::string& language) {
    const auto [texts, isNew] = loadedTexts.try_emplace(language);
    if (isNew) {
        // Texts from AddTexts() come first, because merge() doesn't replace them with those from the game's files.
        if (const auto added = addedTexts.find(language); added != addedTexts.end()) texts->second = added->second;
        texts->second.merge(ReadTexts(language));
    }
    return texts->second;
}

std::string playerLanguage = "en";

// Returns the text in the player's language, or in English, or the key itself if there is no text.
std::string FindText(const std::string& key) {
    for (const std::string& language : {playerLanguage, std::string("en")}) {
        const Texts& texts = GetTexts(language);
        if (const auto found = texts.find(key); found != texts.end()) return found->second;
    }
    return key;
}

// Returns the plural category that the language uses for `count`, for example "one", "few", "many" or "other".
std::string GetNumberKind(const std::string& language, double count) {
    static std::map<std::string, std::unique_ptr<icu::PluralRules>> allRules;
    auto& rules = allRules[language];
    UErrorCode error = U_ZERO_ERROR;
    if (!rules) rules.reset(icu::PluralRules::forLocale(icu::Locale::forLanguageTag(language, error), error));
    std::string kind;
    if (rules && U_SUCCESS(error)) rules->select(count).toUTF8String(kind);
    return kind.empty() ? "other" : kind;
}

const bool isInstalled = (Engine::Text::translate = FindText, true);   // lets the engine translate the texts in templates

}  // namespace

std::string Translate(const std::string& key) { return Engine::Text::translate(key); }

// Returns the text for a number. Languages have different forms for it: "1 star" but "2 stars". The keys of these forms end with
// "_one", "_few" and so on. Uses English if the text isn't translated.
std::string TranslateCount(const std::string& key, double count) {
    for (const std::string& language : {playerLanguage, std::string("en")}) {
        const Texts& texts = GetTexts(language);
        const std::string keyForCount = key + '_' + GetNumberKind(language, count);
        // Some texts are the same for all numbers, so their key has no ending. "_other" is the form that all languages have.
        for (const std::string& possibleKey : {key, keyForCount, key + "_other"}) {
            if (const auto found = texts.find(possibleKey); found != texts.end()) return found->second;
        }
    }
    return Translate(key);   // reports that the text is missing
}

void SetTextLanguage(const std::string& culture) {
    playerLanguage = culture;
    Engine::Text::SetLanguage(culture);
}

// Doesn't load the texts, because the language menu calls this function for all languages.
bool HasTexts(const std::string& culture) {
    if (loadedTexts.contains(culture)) return !loadedTexts[culture].empty();
    return addedTexts.contains(culture) || !Engine::Resources::List("texts/" + culture, ".json").empty();
}

// Lists all texts whose keys start with `prefix`, such as the names of countries, in the alphabetical order of the player's
// language.
std::vector<std::pair<std::string, std::string>> FindTexts(const std::string& prefix) {
    std::vector<std::pair<std::string, std::string>> keysAndTexts;
    const Texts& texts = GetTexts("en");
    for (auto text = texts.lower_bound(prefix); text != texts.end() && text->first.starts_with(prefix); ++text) {
        keysAndTexts.emplace_back(text->first, Translate(text->first));
    }
    UErrorCode error = U_ZERO_ERROR;
    const auto language = icu::Locale::forLanguageTag(playerLanguage, error);
    const std::unique_ptr<icu::Collator> collator(icu::Collator::createInstance(language, error));
    if (!collator || U_FAILURE(error)) return keysAndTexts;
    std::ranges::stable_sort(keysAndTexts, [&](const auto& left, const auto& right) {
        return collator->compareUTF8(left.second, right.second, error) == UCOL_LESS;
    });
    return keysAndTexts;
}

// Called when new translations have been downloaded. They replace the texts of the game, also on the screen.
void AddTexts(const LanguageTexts& added) {
    for (const auto& [culture, texts] : added) {
        const auto loaded = loadedTexts.find(culture);   // if the language isn't loaded yet, GetTexts() adds `texts` later
        for (const auto& [key, text] : texts) {
            addedTexts[culture][key] = text;
            if (loaded != loadedTexts.end()) loaded->second[key] = text;
        }
    }
    Engine::Text::SetLanguage(playerLanguage);   // updates visible texts
}

}  // namespace Corvex
