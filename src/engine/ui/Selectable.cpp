#include "engine/ui/Selectable.h"

#include "engine/graphics/Canvas.h"
#include "engine/scene/Fields.h"

namespace Engine {

void Selectable::Describe(Fields& fields) { fields("isInteractable", isAllowed); }

void Selectable::SetInteractable(bool interactable) {
    isAllowed = interactable;
    if (IsActiveAndEnabled()) RefreshState();
}

bool Selectable::IsInteractable() const { return isAllowed && DoGroupsAllow(); }

// Returns false if a CanvasGroup above the control prevents that the player uses it.
bool Selectable::DoGroupsAllow() const {
    for (const SceneObject* at = &GetObject(); at; at = at->GetParent()) {
        const auto group = at->GetComponent<CanvasGroup>();
        if (!group || !group->IsEnabled()) continue;
        if (!group->isInteractable) return false;
        if (group->ignoresParentGroups) break;
    }
    return true;
}

void Selectable::SetPressed(bool pressed) {
    isPressed = pressed;
    RefreshState();
}

// A control, such as a button, looks normal, pressed or disabled. Called in each frame, and when the control appears (instant).
void Selectable::RefreshState(bool instant) {
    // Usually, a control looks disabled if the player can't use it. IsInteractable() knows that, and some controls override it with
    // further conditions. But sometimes all controls of a popup are locked together for a short time, for example during an
    // animation. They shouldn't look disabled then, so only the control's own setting counts (isAllowed).
    const bool isLockedWithOthers = !DoGroupsAllow();
    const bool looksUsable = isLockedWithOthers ? isAllowed : IsInteractable();

    State newState = isPressed ? State::Pressed : State::Normal;
    if (!looksUsable) newState = State::Disabled;
    if (newState == state && !instant) return;
    state = newState;
    DoStateTransition(newState, instant);
}

}  // namespace Engine
