#pragma once

#include "engine/core/Event.h"
#include "engine/graphics/Graphic.h"
#include "engine/input/Input.h"

namespace Engine {

// Answers a touch at once with a small move, and tells when it was clicked.
class Button : public Component, public IPointerDownHandler, public IPointerUpHandler, public IPointerClickHandler {
public:
    Event<> clicked;

    bool IsInteractable() const;                  // itself, and every CanvasGroup above
    void SetInteractable(bool interactable);

    float pressedScale = 0.94f;
    Color disabledColor = {0.6f, 0.6f, 0.6f, 1};  // tints its graphics
    Handle<Graphic> target;                       // the first of its object if none

    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerClick(const PointerEvent& event) override;
    void Describe(Fields& fields) override;

protected:
    void OnUpdate() override;
    void OnDisable() override;

private:
    bool isInteractable = true;
    bool isPressed = false;
    float press = 0;                              // 0 to 1: how far it is pushed in
    Vector3 restScale = {1, 1, 1};
};

class Toggle : public Component, public IPointerClickHandler {
public:
    Event<bool> changed;

    bool IsOn() const { return isOn; }
    void SetOn(bool on);
    void SetOnWithoutNotify(bool on);

    bool isInteractable = true;
    Handle<SceneObject> onObject, offObject;      // shown while it is on, or off

    void OnPointerClick(const PointerEvent& event) override;
    void OnFieldsChanged() override;
    void Describe(Fields& fields) override;

private:
    bool isOn = false;
};

}  // namespace Engine
