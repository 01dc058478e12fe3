#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/hub/IStartable.h"

namespace Corvex {

// Chooses the game's language: the one that the player has picked, or else the device's, or else English. Languages are
// identified by their English names, such as "German". Only languages with texts are available.
class LocalizationInitializer : public Engine::Component, public IStartable {
public:
    static constexpr const char* LocalizationPrefsKey = "applicationLanguage";

    static std::vector<std::string> GetLanguages();
    static std::string GetCultureOfDevice();   // for example "pt-BR". It is "en" if there are no texts for the device's language.
    static std::string GetCurrentLanguage();
    static void SetCurrentLanguage(const std::string& language);   // takes effect at the next start

    const std::string& GetCurrentLanguageCode() const { return currentLanguageCode; }   // for example "en" or "pt_BR"
    bool IsInitialized() const { return initialized; }

    Engine::Routine Start() override;
    Engine::Routine LateStart() override;

protected:
    void OnCreate() override;

private:
    std::string currentLanguageCode = "en";
    bool initialized = false;
};

}  // namespace Corvex
