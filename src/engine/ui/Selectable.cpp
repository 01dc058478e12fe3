#include "engine/ui/Selectable.h"

#include "engine/graphics/Canvas.h"
#include "engine/scene/Fields.h"

namespace Engine {

void Selectable::Describe(Fields& fields) { fields("isInteractable", isInteractable); }

void Selectable::SetInteractable(bool interactable) {
    isInteractable = interactable;
    if (IsActiveAndEnabled()) RefreshState();
}

bool Selectable::IsInteractable() const {
    if (!isInteractable) return false;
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

void Selectable::RefreshState(bool instant) {
    const State next = !IsInteractable() ? State::Disabled : isPressed ? State::Pressed : State::Normal;
    if (next == state && !instant) return;
    state = next;
    DoStateTransition(next, instant);
}

}  // namespace Engine
