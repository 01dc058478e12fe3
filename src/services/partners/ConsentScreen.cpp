#include "services/partners/ConsentScreen.h"

#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Services {

using UserInteraction = Corvex::IConsentPlatform::UserInteraction;

REGISTER_COMPONENT(ConsentRow)
REGISTER_COMPONENT(ConsentScreen)

void ConsentRow::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, label, note, toggle); }

// Shows a service with its current answer. The player can't switch off services that are essential for the game.
void ConsentRow::Show(const Corvex::IConsentPlatform::ServiceConsent& consent) {
    label->SetKey("consent_" + consent.name);
    note->SetKey("consent_" + consent.name + "_note");
    toggle->SetOnWithoutNotify(consent.status);
    toggle->SetInteractable(!consent.isEssential);
    toggle->GetComponent<Engine::CanvasGroup>()->alpha = consent.isEssential ? 0.5f : 1;
}

void ConsentScreen::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, question, services, list, rowTemplate, acceptButtons, denyButtons, chooseButton, saveButton);
}

// Asks the player which services may use their data, for example for ads. The first page asks for all services together, and has a
// button that opens the second page, with a switch for each service. If `asksForEachService` is set, opens the second page at once.
void ConsentScreen::Ask(Consents asked, bool asksForEachService, Corvex::IConsentPlatform::Answer newAnswer) {
    consents = std::move(asked);
    answer = std::move(newAnswer);
    for (const auto& button : acceptButtons) {
        button->clicked.Add(*this, [this] { Answer(UserInteraction::AcceptAll); });
    }
    for (const auto& button : denyButtons) {
        button->clicked.Add(*this, [this] { Answer(UserInteraction::DenyAll); });
    }
    chooseButton->clicked.Add(this, &ConsentScreen::ShowServices);
    saveButton->clicked.Add(*this, [this] { Answer(UserInteraction::Granular); });
    if (asksForEachService) ShowServices();
}

// Opens the second page, which has a switch for each service.
void ConsentScreen::ShowServices() {
    question->SetActive(false);
    services->SetActive(true);
    for (const auto& consent : consents) {
        rows.push_back(Engine::SceneObject::Instantiate(rowTemplate, list.Get()));
        rows.back()->Show(consent);
    }
}

// Reports the player's answer, and closes the screen. If they have chosen for each service ("granular"), the switches count.
void ConsentScreen::Answer(UserInteraction interaction) {
    if (!answer) return;   // the player has pressed two buttons at once
    const bool acceptsAll = interaction == UserInteraction::AcceptAll;
    for (std::size_t i = 0; i < consents.size(); ++i) {
        const bool isAccepted = interaction == UserInteraction::Granular ? rows.at(i)->IsOn() : acceptsAll;
        consents[i].status = consents[i].isEssential || isAccepted;
    }
    std::exchange(answer, {})({interaction, consents});
    Close();
}

}  // namespace Services
