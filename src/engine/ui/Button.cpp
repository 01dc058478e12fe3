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

void PressSpring::Update(Transform& control, bool isPressed, float pressedScale) {
    const float goal = isPressed ? 1 : 0;
    if (goal == 0 && push == 0 && speed == 0) return;

    const auto getScale = [&] { return restScale * (1 - (1 - pressedScale) * push); };
    const Vector3 scale = control.GetLocalScale();   // an animation may have changed all of it, or only the height
    restScale = glm::mix(scale, restScale, glm::equal(scale, getScale()));
    for (float left = static_cast<float>(Clock::GetUnscaledDelta()); left > 0; left -= springStep) {
        const float time = std::min(left, springStep);
        speed += (stiffness * (goal - push) - damping * speed) * time;
        push += speed * time;
    }
    if (std::abs(goal - push) < 0.01f && std::abs(speed) < 0.1f) {
        push = goal;
        speed = 0;
    }
    control.SetLocalScale(getScale());
}

void PressSpring::Stop(Transform& control) {
    if (push != 0 || speed != 0) control.SetLocalScale(restScale);
    push = speed = 0;
}

void Button::Describe(Fields& fields) {
    Selectable::Describe(fields);
    AUTHORED(fields, clicked, pressedScale, pressedPart, disabledColor, target);
}

void Button::OnPointerDown(const PointerEvent&) { SetPressed(true); }
void Button::OnPointerUp(const PointerEvent&) { SetPressed(false); }

void Button::OnPointerClick(const PointerEvent&) {
    if (IsActiveAndEnabled() && IsInteractable()) clicked();
}

void Button::OnPointerEnter(const PointerEvent& event) {
    if (event.pressed == &GetObject()) SetPressed(true);
}

void Button::OnPointerExit(const PointerEvent& event) {
    if (event.pressed == &GetObject()) SetPressed(false);
}

void Button::DoStateTransition(State state, bool) {
    if (state == State::Disabled) {
        Dim();
    } else {
        Undim();
    }
}

void Button::OnLateUpdate() { spring.Update(GetPressedPart(), IsPressed() && IsInteractable(), pressedScale); }

void Button::OnDisable() {
    Selectable::OnDisable();
    spring.Stop(GetPressedPart());
}

void Button::Dim() {
    if (!dimmed.empty()) return;
    const MaterialRef grey = Material::Find("Disabled");
    const auto graphics = target ? std::vector{target} : GetComponentsInChildren<Graphic>(true);
    for (auto& graphic : graphics) {
        const Color before = graphic->GetColor();
        dimmed.push_back({graphic, before, before * disabledColor, graphic->GetMaterial()});
        graphic->SetColor(dimmed.back().during);
        if (!graphic->GetMaterial()) graphic->SetMaterial(grey);
    }
}

void Button::Undim() {
    const MaterialRef grey = Material::Find("Disabled");
    for (auto& [graphic, before, during, material] : std::exchange(dimmed, {})) {
        if (!graphic) continue;
        // Other code may have changed the colour or the material while the button was disabled. Keep such changes.
        if (graphic->GetColor() == during) graphic->SetColor(before);
        if (graphic->GetMaterial() == grey) graphic->SetMaterial(material);
    }
}

void Toggle::Describe(Fields& fields) {
    Selectable::Describe(fields);
    AUTHORED(fields, changed, isOn, onObject, offObject, group);
}

void Toggle::OnPointerClick(const PointerEvent&) {
    if (IsActiveAndEnabled() && IsInteractable()) SetOn(!isOn);
}

void Toggle::OnCreate() {
    if (isOn && group) group->active = this;
}

void Toggle::Set(bool on, bool notifies) {
    if (isOn == on) return;
    if (group) {
        if (!on && !group->allowsNone && IsActiveAndEnabled()) return;   // the player must choose another toggle instead
        const auto last = std::exchange(group->active, Handle<Toggle>(on ? this : nullptr));
        if (last && last != this) last->Turn(false, notifies);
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

void ToggleGroup::Describe(Fields& fields) { AUTHORED(fields, allowsNone); }

}  // namespace Engine
