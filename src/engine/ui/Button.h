#pragma once

#include "engine/core/Event.h"
#include "engine/graphics/Graphic.h"
#include "engine/input/Input.h"
#include "engine/ui/Selectable.h"

namespace Engine {

// Makes a control smaller while it is pressed, as if it were on a spring.
class PressSpring {
public:
    static constexpr float usualScale = 0.94f;

    // Call this in OnLateUpdate. It then runs after all animations, so that a control also reacts to touches while its
    // scale is animated, for example because it pulses.
    void Update(Transform& control, bool isPressed, float pressedScale = usualScale);
    void Stop(Transform& control);   // returns to the control's own scale at once

private:
    float push = 0, speed = 0;       // `push` is 0 if the control is released, and 1 if it is completely pressed
    Vector3 restScale = {1, 1, 1};
};

class Button : public Selectable, public IPointerDownHandler, public IPointerUpHandler, public IPointerClickHandler,
               public IPointerEnterHandler, public IPointerExitHandler {
public:
    Event<> clicked;

    float pressedScale = PressSpring::usualScale;
    Handle<Transform> pressedPart;   // shrinks instead of the button itself, which can be an invisible area over a picture

    // Disabled buttons are tinted with this colour, and drawn with the material "Disabled". This applies to all
    // graphics of the button, or only to `target` if it is set.
    Color disabledColor = {0.88f, 0.88f, 0.88f, 1};
    Handle<Graphic> target;

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void Describe(Fields& fields) override;

protected:
    void DoStateTransition(State state, bool instant) override;
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    void Dim();
    void Undim();

    Transform& GetPressedPart() const { return pressedPart ? *pressedPart : GetTransform(); }

    PressSpring spring;
    struct Dimmed {
        Handle<Graphic> graphic;
        Color before, during;
        MaterialRef material;
    };
    std::vector<Dimmed> dimmed;
};

class ToggleGroup;

class Toggle : public Selectable, public IPointerClickHandler {
public:
    Event<bool> changed;

    bool IsOn() const { return isOn; }
    void SetOn(bool on) { Set(on, true); }
    void SetOnWithoutNotify(bool on) { Set(on, false); }

    Handle<SceneObject> onObject, offObject;       // shown while the toggle is on, or off
    Handle<ToggleGroup> group;

    void OnPointerClick(const PointerEvent& event) override;
    void OnFieldsChanged() override { Show(); }
    void Describe(Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void Set(bool on, bool notifies);
    void Turn(bool on, bool notifies);
    void Show();

    bool isOn = false;
};

// Only one toggle of a group can be on. When the player turns on another toggle, the old toggle is turned off first.
// Both toggles call `changed`.
class ToggleGroup : public Component {
public:
    bool allowsNone = false;

    void Describe(Fields& fields) override;

private:
    friend class Toggle;

    Handle<Toggle> active;
};

}  // namespace Engine
