#include "game/device/LocalizationInitializer.h"

#include <algorithm>

#include "engine/platform/Platform.h"
#include "engine/platform/Preferences.h"
#include "engine/scene/ComponentTypes.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Logger.h"
#include "game/foundation/logging/TimeLogger.h"

namespace Corvex {

using Engine::Platform;

REGISTER_COMPONENT(LocalizationInitializer)

namespace {

struct Language {
    std::string_view name, culture;
};
constexpr Language languages[] = {
    {"English", "en"},    {"German", "de"},  {"French", "fr"},
    {"Spanish", "es"},    {"Italian", "it"}, {"Portuguese (Brazil)", "pt-BR"},
    {"Russian", "ru"},    {"Japanese", "ja"}, {"Korean", "ko"},
    {"ChineseSimplified", "zh-CN"}, {"ChineseTraditional", "zh-TW"},
};
constexpr const Language& english = languages[0];

bool IsOffered(const Language& language) { return HasTexts(std::string(language.culture)); }

const Language* Find(std::string_view name) {
    const auto language = std::ranges::find(languages, name, &Language::name);
    return language != std::end(languages) ? language : nullptr;
}

// Returns the language for the device's culture, such as "pt-BR". If there is none, returns another culture of the same
// language, or else English.
const Language& GetLanguageOfDevice() {
    auto language = std::ranges::find(languages, Platform::GetCulture(), &Language::culture);
    if (language == std::end(languages)) {
        language = std::ranges::find_if(languages, [own = Platform::GetLanguage()](const Language& each) {
            return each.culture.substr(0, each.culture.find('-')) == own;
        });
    }
    return language != std::end(languages) ? *language : english;
}

// The player's choice, or the language of the device, or English: the first of them for which the game has texts.
const Language& ChooseLanguage() {
    const Language* chosenByPlayer = Find(LocalizationInitializer::GetCurrentLanguage());
    if (chosenByPlayer && IsOffered(*chosenByPlayer)) return *chosenByPlayer;
    const Language& ofDevice = GetLanguageOfDevice();
    return IsOffered(ofDevice) ? ofDevice : english;
}

}  // namespace

// Returns the languages that players can choose. The game has texts for all of them.
std::vector<std::string> LocalizationInitializer::GetLanguages() {
    std::vector<std::string> names;
    for (const Language& language : languages) {
        if (IsOffered(language)) names.emplace_back(language.name);
    }
    return names;
}

std::string LocalizationInitializer::GetCultureOfDevice() {
    const Language& ofDevice = GetLanguageOfDevice();
    return std::string((IsOffered(ofDevice) ? ofDevice : english).culture);
}

std::string LocalizationInitializer::GetCurrentLanguage() {
    return Engine::Preferences::GetText(LocalizationPrefsKey, std::string(GetLanguageOfDevice().name));
}

void LocalizationInitializer::SetCurrentLanguage(const std::string& language) {
    const Language* known = Find(language);
    // An unsupported language does no harm: ChooseLanguage() ignores it at the next start.
    if (!known || !IsOffered(*known)) Logger::Log(Logger::LogCode::SystemLanguageNotSupported, language);
    Engine::Preferences::SetText(LocalizationPrefsKey, language);
}

// Sets the language of texts before Start() runs, because the first screens already need it.
void LocalizationInitializer::OnCreate() { SetTextLanguage(std::string(ChooseLanguage().culture)); }

// Runs during the start of the game. Saves the chosen language, because it may differ from the saved one if that has no texts.
Engine::Routine LocalizationInitializer::Start() {
    TimeLogger::Log("LocalizationInitializer.Load Start");
    const Language& language = ChooseLanguage();
    SetCurrentLanguage(std::string(language.name));
    currentLanguageCode = language.culture;
    std::ranges::replace(currentLanguageCode, '-', '_');
    initialized = true;
    co_await Engine::NextFrame{};   // draws a frame of the loading screen before the next service starts
    TimeLogger::Log("LocalizationInitializer.Load End");
}

Engine::Routine LocalizationInitializer::LateStart() { co_await Engine::NextFrame{}; }

}  // namespace Corvex
