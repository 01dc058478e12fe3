#include "engine/ui/Selectable.h"

#include "engine/graphics/Canvas.h"
#include "engine/scene/Fields.h"

namespace Engine {

void Selectable::Describe(Fields& fields) { AUTHORED(fields, isInteractable); }

void Selectable::SetInteractable(bool interactable) {
    isInteractable = interactable;
    if (IsActiveAndEnabled()) RefreshState();
}

bool Selectable::IsInteractable() const { return isInteractable && DoGroupsAllow(); }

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

// If only a CanvasGroup prevents interaction, the object doesn't look disabled. Groups are often locked for a short
// time, for example during an animation.
void Selectable::RefreshState(bool instant) {
    const bool isOff = DoGroupsAllow() ? !IsInteractable() : !isInteractable;
    const State next = isOff ? State::Disabled : isPressed ? State::Pressed : State::Normal;
    if (next == state && !instant) return;
    state = next;
    DoStateTransition(next, instant);
}

}  // namespace Engine
