#include "game/widgets/buttons/YieldButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/hub/MainThreadDispatcher.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::UI {

using Assertions::Assert;

REGISTER_COMPONENT(YieldButton)

void YieldButton::Describe(Engine::Fields& fields) {
    Button::Describe(fields);
    LIST_FIELDS(fields, buttonDisabledSprite, ignoreDisabledSprite, yieldIndicatorGO, buttonImage);
}

// This button starts an action that takes a while, for example joining a club. Until the action has ended, the button is disabled,
// and shows a spinner (`yieldIndicatorGO`).
void YieldButton::OnCreate() {
    Button::OnCreate();
    const bool looksDifferentWhileDisabled = !ignoreDisabledSprite;
    if (looksDifferentWhileDisabled) Assert::IsNotNull(buttonDisabledSprite, "buttonDisabledSprite");
    Assert::IsNotNull(yieldIndicatorGO, "yieldIndicatorGO");
    Assert::IsNotNull(buttonImage, "buttonImage");
    RememberNormalSprite();   // for the time after the action
}

// Remembers how the button looks at first, so that it can look like that again after it was disabled.
void YieldButton::RememberNormalSprite() {
    if (!buttonEnabledSprite) buttonEnabledSprite = buttonImage->GetSprite();
}

void YieldButton::SetButtonEnabledSprite(Engine::SpriteRef sprite) {
    buttonEnabledSprite = std::move(sprite);
    if (IsInteractable()) buttonImage->SetSprite(buttonEnabledSprite);
}

void YieldButton::DoStateTransition(State state, bool) {
    RememberNormalSprite();
    const bool looksDisabled = state == State::Disabled && !ignoreDisabledSprite;
    buttonImage->SetSprite(looksDisabled ? buttonDisabledSprite : buttonEnabledSprite);
}

// Sets what a tap does. The action may take a while, for example because it asks the backend. It doesn't end if the button is
// destroyed in the meantime.
void YieldButton::SetYieldListener(YieldAction yieldAction, bool unlockAfterAction) {
    ClearYieldListener();
    if (!yieldAction) return;
    clickListener = clicked.Add(*this, [this, yieldAction, unlockAfterAction] {
        const Engine::Handle<YieldButton> button = this;   // becomes null if the button is destroyed
        DataFramework::Get<MainThreadDispatcher>()->StartRoutine(RunLocked(button, yieldAction, unlockAfterAction));
    });
}

void YieldButton::ClearYieldListener() { clicked.Remove(std::exchange(clickListener, 0)); }

// Locks the button during its action, and shows a spinner. After an error, always unlocks it, so that the player can try again.
Engine::Routine YieldButton::RunLocked(Engine::Handle<YieldButton> button, YieldAction action, bool unlockAfter) {
    button->SetLock(true);
    button->SetYielding(true);
    std::exception_ptr error;
    try {
        co_await action();
    } catch (...) {
        error = std::current_exception();
    }
    if (button) {
        button->SetYielding(false);
        if (unlockAfter || error) button->SetLock(false);
    }
    if (error) std::rethrow_exception(error);   // so that the error is logged
}

void YieldButton::SetYielding(bool yielding) {
    isYielding = yielding;
    if (yieldIndicatorGO) yieldIndicatorGO->SetActive(yielding);
    if (IsActiveAndEnabled()) RefreshState();
}

}  // namespace Corvex::UI
