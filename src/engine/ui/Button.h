#pragma once

#include "engine/core/Event.h"
#include "engine/graphics/Graphic.h"
#include "engine/input/Input.h"
#include "engine/ui/Selectable.h"

namespace Engine {

// Answers a touch at once with a small move, and tells when it was clicked.
class Button : public Selectable, public IPointerDownHandler, public IPointerUpHandler, public IPointerClickHandler,
               public IPointerEnterHandler, public IPointerExitHandler {
public:
    Event<> clicked;

    float pressedScale = 0.94f;
    Color disabledColor = {0.88f, 0.88f, 0.88f, 1};   // tints all graphics of its tree, or only the target, which
    Handle<Graphic> target;                           // also turn grey with the material "Disabled"

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;
    void Describe(Fields& fields) override;

protected:
    void DoStateTransition(State state, bool instant) override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void Dim();
    void Undim();

    float push = 0, speed = 0;                     // how far it is pushed in, on a spring
    Vector3 restScale = {1, 1, 1};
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

    Handle<SceneObject> onObject, offObject;       // shown while it is on, or off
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

// Of its toggles one is on at a time: the last one goes off before the next tells that it is on.
class ToggleGroup : public Component {
public:
    bool allowsNone = false;

    void Describe(Fields& fields) override;

private:
    friend class Toggle;

    Handle<Toggle> active;
};

}  // namespace Engine
