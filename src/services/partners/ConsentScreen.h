#pragma once

#include <string>
#include <vector>

#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/ads/consent/IConsentPlatform.h"
#include "services/partners/PartnerScreen.h"

namespace Services {

// One of the services on the second page, with a switch.
class ConsentRow : public Engine::Component {
public:
    void Show(const Corvex::IConsentPlatform::ServiceConsent& consent);
    bool IsOn() const { return toggle->IsOn(); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Text> label, note;
    Engine::Handle<Engine::Toggle> toggle;
};

// Asks for the player's consent: on the first page for all services together, on the second page for each of them.
class ConsentScreen : public PartnerScreen {
public:
    using Consents = std::vector<Corvex::IConsentPlatform::ServiceConsent>;

    void Ask(Consents consents, bool asksForEachService, Corvex::IConsentPlatform::Answer answer);

    void Describe(Engine::Fields& fields) override;

private:
    void ShowServices();
    void Answer(Corvex::IConsentPlatform::UserInteraction interaction);

    Engine::Handle<Engine::SceneObject> question, services;
    Engine::Handle<Engine::Transform> list;
    Engine::Handle<ConsentRow> rowTemplate;
    std::vector<Engine::Handle<Engine::Button>> acceptButtons, denyButtons;
    Engine::Handle<Engine::Button> chooseButton, saveButton;

    Consents consents;
    std::vector<Engine::Handle<ConsentRow>> rows;
    Corvex::IConsentPlatform::Answer answer;
};

}  // namespace Services
