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

// Lets the control look normal, pressed or disabled. `instant` is true when the control appears: it then gets its look even if the
// state is still the same.
void Selectable::RefreshState(bool instant) {
    // CanvasGroups are often locked for a short time, for example during an animation. Their controls don't look disabled then.
    // So only the control's own setting counts. Otherwise IsInteractable() decides, to which some controls add conditions.
    const bool isLockedByGroup = !DoGroupsAllow();
    const bool looksUsable = isLockedByGroup ? isAllowed : IsInteractable();
    State next = isPressed ? State::Pressed : State::Normal;
    if (!looksUsable) next = State::Disabled;
    if (next == state && !instant) return;
    state = next;
    DoStateTransition(next, instant);
}

}  // namespace Engine
