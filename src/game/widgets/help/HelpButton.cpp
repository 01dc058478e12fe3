#include "game/widgets/help/HelpButton.h"

#include "engine/scene/ComponentTypes.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "game/widgets/help/HighlightWobbleComponent.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(HelpButton)

namespace {

constexpr float secondsBetweenWobbles = 1;

}  // namespace

// The button wobbles until the player has tapped any help button for the first time.
void HelpButton::OnCreate() {
    UI::Button::OnCreate();
    if (GetPlayer().GetSettings().GetHelpClickedOnce()) return;
    auto wobble = GetComponent<HighlightWobbleComponent>();   // exists already if this button is a copy of another one
    if (!wobble) wobble = GetObject().AddComponent<HighlightWobbleComponent>();
    wobble->SetPauseSeconds(secondsBetweenWobbles);
    GetPlayer().GetSettings().HelpClickedOnceChanged().Add(this, &HelpButton::OnHelpWasClicked);
}

void HelpButton::OnDestroy() {
    if (DataFramework::IsNotNull()) GetPlayer().GetSettings().HelpClickedOnceChanged().Remove(this, &HelpButton::OnHelpWasClicked);
    UI::Button::OnDestroy();
}

void HelpButton::OnPointerClick(const Engine::PointerEvent& event) {
    if (GetComponent<HighlightWobbleComponent>()) GetPlayer().GetSettings().SetHelpClickedOnce(true);
    UI::Button::OnPointerClick(event);
}

void HelpButton::OnHelpWasClicked(Setting<>&) {
    if (const auto wobble = GetComponent<HighlightWobbleComponent>()) GetObject().DestroyComponent(*wobble);
}

}  // namespace Corvex::Zuzivaz
