#include "engine/ui/Button.h"

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Engine {

REGISTER_COMPONENT(Button)
REGISTER_COMPONENT(Toggle)
REGISTER_COMPONENT(ToggleGroup)

namespace {

constexpr float stiffness = 1400, damping = 42;   // with these values, the spring overshoots slightly
constexpr float springStep = 1.0f / 240;

}  // namespace

void Pressable::Describe(Fields& fields) {
    Selectable::Describe(fields);
    LIST_FIELDS(fields, pressedScale, pressedPart);
}

void Pressable::OnPointerDown(const PointerEvent&) {
    wasTouchedWhileLocked = !IsInteractable();
    SetPressed(true);
}

void Pressable::OnPointerUp(const PointerEvent&) { SetPressed(false); }

void Pressable::OnPointerEnter(const PointerEvent& event) {
    if (event.pressed == &GetObject()) SetPressed(true);
}

void Pressable::OnPointerExit(const PointerEvent& event) {
    if (event.pressed == &GetObject()) SetPressed(false);
}

// A touch that began while the control was locked doesn't click it, even if the control is unlocked before the finger is lifted. So
// the second tap of a double tap can't press a button that has just appeared.
bool Pressable::AcceptsClick() const { return IsActiveAndEnabled() && IsInteractable() && !wasTouchedWhileLocked; }

// Animations run between OnUpdate() and OnLateUpdate(). During that time, the control has its own scale, so that animations can
// read and change it.
void Pressable::OnUpdate() {
    RestoreScale();
    Selectable::OnUpdate();
}

// Makes the control smaller while it is pressed, as if it were on a spring: `push` goes from 0 (released) to 1 (pressed). The next
// OnUpdate() restores the control's own scale.
void Pressable::OnLateUpdate() {
    const float goal = IsPressed() && IsInteractable() ? 1 : 0;
    if (goal == 0 && push == 0 && speed == 0) return;

    // These formulas are only correct for short times. So divide the frame into steps.
    for (float left = static_cast<float>(Clock::GetUnscaledDelta()); left > 0; left -= springStep) {
        const float time = std::min(left, springStep);
        speed += (stiffness * (goal - push) - damping * speed) * time;
        push += speed * time;
    }
    if (std::abs(goal - push) < 0.01f && std::abs(speed) < 0.1f) {
        push = goal;
        speed = 0;
    }
    ownScale = GetPressedPart().GetLocalScale();
    shownScale = ownScale * (1 - (1 - pressedScale) * push);
    GetPressedPart().SetLocalScale(shownScale);
}

void Pressable::OnDisable() {
    Selectable::OnDisable();
    RestoreScale();
    push = speed = 0;
}

// While the player presses a control, for example a button, each frame ends by making it smaller. The next frame begins with this
// function, which gives the control its own scale back. So animations, which run in between, don't notice the smaller scale.
void Pressable::RestoreScale() {
    const bool isShownSmaller = shownScale != ownScale;
    if (!isShownSmaller) return;
    Transform& part = GetPressedPart();
    // If the control doesn't have the smaller scale any more, other code has set a new one. Keep that.
    const bool hasNewScale = part.GetLocalScale() != shownScale;
    if (!hasNewScale) part.SetLocalScale(ownScale);
    shownScale = ownScale;
}

void Button::Describe(Fields& fields) {
    Pressable::Describe(fields);
    LIST_FIELDS(fields, clicked, disabledColor, target);
}

void Button::OnPointerClick(const PointerEvent&) {
    if (AcceptsClick()) clicked();
}

// Only disabled buttons get another colour. Pressed ones get smaller instead: see Pressable.
void Button::DoStateTransition(State state, bool /*instant*/) {
    if (state == State::Disabled) {
        Dim();
    } else {
        Undim();
    }
}

// Lets the button look disabled: darker and grey. Usually that applies to all of its pictures and texts. But if the button has a
// `target`, only that one changes.
void Button::Dim() {
    if (!dimmed.empty()) return;   // the button already looks disabled
    const MaterialRef grey = Material::Find("Disabled");
    const auto graphics = target ? std::vector{target} : GetComponentsInChildren<Graphic>(/*withInactive=*/true);
    for (auto& graphic : graphics) {
        const Color originalColor = graphic->GetColor(), dimmedColor = originalColor * disabledColor;
        dimmed.push_back({graphic, originalColor, dimmedColor, graphic->GetMaterial()});   // for Undim(), which restores them
        graphic->SetColor(dimmedColor);
        const bool hasOtherEffect = graphic->GetMaterial() != nullptr;   // a graphic can only have one material
        if (!hasOtherEffect) graphic->SetMaterial(grey);
    }
}

// Gives the graphics the colours and materials back that they had before the button was disabled.
void Button::Undim() {
    const MaterialRef grey = Material::Find("Disabled");
    for (auto& [graphic, originalColor, dimmedColor, material] : std::exchange(dimmed, {})) {
        if (!graphic) continue;
        // Other code may have changed the colour or the material while the button was disabled. Keep such changes.
        if (graphic->GetColor() == dimmedColor) graphic->SetColor(originalColor);
        if (graphic->GetMaterial() == grey) graphic->SetMaterial(material);
    }
}

void Toggle::Describe(Fields& fields) {
    Pressable::Describe(fields);
    LIST_FIELDS(fields, changed, isOn, onObject, offObject, group);
}

void Toggle::OnPointerClick(const PointerEvent&) {
    if (AcceptsClick()) SetOn(!isOn);
}

void Toggle::OnCreate() {
    if (isOn && group) group->active = this;
}

// A toggle is a control that is on or off, for example a tab. In a group of toggles, only one can be on. So turning on a toggle
// turns off the one that was on before. `notifies` tells other code about these changes.
void Toggle::Set(bool on, bool notifies) {
    if (isOn == on) return;
    if (group) {
        // In most groups, the player can't turn off all toggles. But other code can do so while the toggle is hidden.
        const bool mustStayOn = !on && !group->allowsNone && IsActiveAndEnabled();
        if (mustStayOn) return;
        const auto previous = group->active;
        group->active = on ? this : nullptr;
        if (previous && previous != this) previous->Turn(false, notifies);
    }
    Turn(on, notifies);
}

void Toggle::Turn(bool on, bool notifies) {
    isOn = on;
    Show();
    if (notifies) changed(on);
}

void Toggle::Show() {
    if (onObject) onObject->SetActive(isOn);
    if (offObject) offObject->SetActive(!isOn);
}

void ToggleGroup::Describe(Fields& fields) { LIST_FIELDS(fields, allowsNone); }

}  // namespace Engine
