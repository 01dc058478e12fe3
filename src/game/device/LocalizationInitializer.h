#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/hub/IStartable.h"

namespace Corvex {

// Chooses the language: the one that the player picked, or that of his device, or English. Languages go by their English
// names ("German"); those are offered that have texts.
class LocalizationInitializer : public Engine::Component, public IStartable {
public:
    static constexpr const char* LocalizationPrefsKey = "applicationLanguage";

    static std::vector<std::string> GetLanguages();
    static std::string GetCultureOfDevice();   // "pt-BR", if there are texts for it
    static std::string GetCurrentLanguage();
    static void SetCurrentLanguage(const std::string& language);   // serves from the next start on

    const std::string& GetCurrentLanguageCode() const { return currentLanguageCode; }   // "en", "pt_BR"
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
