#pragma once

#include "engine/core/Event.h"
#include "engine/graphics/Graphic.h"
#include "engine/input/Input.h"
#include "engine/ui/Selectable.h"

namespace Engine {

// A control that becomes smaller while it is pressed, as if it were on a spring. Its scale can be animated at the same time, for
// example because it pulses.
class Pressable : public Selectable, public IPointerDownHandler, public IPointerUpHandler, public IPointerEnterHandler,
                  public IPointerExitHandler {
public:
    float pressedScale = 0.94f;
    Handle<Transform> pressedPart;   // shrinks instead of the control itself, which can be an invisible area over a picture

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void Describe(Fields& fields) override;

protected:
    bool AcceptsClick() const;
    void OnUpdate() override;
    void OnLateUpdate() override;
    void OnDisable() override;

private:
    Transform& GetPressedPart() const { return pressedPart ? *pressedPart : GetTransform(); }
    void RestoreScale();

    bool wasTouchedWhileLocked = false;   // whether the latest touch began while the player couldn't use the control
    float push = 0, speed = 0;   // `push` is 0 if the control is released, and 1 if it is completely pressed
    Vector3 ownScale = {1, 1, 1}, shownScale = {1, 1, 1};   // without and with the effect of the spring
};

class Button : public Pressable, public IPointerClickHandler {
public:
    Event<> clicked;

    // Disabled buttons are tinted with this colour, and drawn with the material "Disabled". This applies to all
    // graphics of the button, or only to `target` if it is set.
    Color disabledColor = {0.88f, 0.88f, 0.88f, 1};
    Handle<Graphic> target;

    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Fields& fields) override;

protected:
    void DoStateTransition(State state, bool instant) override;

private:
    void Dim();
    void Undim();

    struct Dimmed {
        Handle<Graphic> graphic;
        Color originalColor, dimmedColor;
        MaterialRef material;
    };
    std::vector<Dimmed> dimmed;
};

class ToggleGroup;

class Toggle : public Pressable, public IPointerClickHandler {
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
