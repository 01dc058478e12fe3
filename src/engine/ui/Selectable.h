#pragma once

#include "engine/scene/Component.h"

namespace Engine {

// Base class of controls, such as buttons, toggles and text fields.
class Selectable : public Component {
public:
    // GetInteractable() returns the control's own setting. IsInteractable() is only true if all CanvasGroups above the
    // control allow interaction, too.
    bool GetInteractable() const { return isAllowed; }
    virtual void SetInteractable(bool interactable);
    virtual bool IsInteractable() const;

    void Describe(Fields& fields) override;

protected:
    enum class State { Normal, Pressed, Disabled };
    virtual void DoStateTransition(State state, bool instant) {}
    void RefreshState(bool instant = false);   // called in each frame, and after each change
    void SetPressed(bool pressed);
    bool IsPressed() const { return isPressed; }

    void OnEnable() override { RefreshState(true); }
    void OnUpdate() override { RefreshState(); }
    void OnDisable() override { isPressed = false; }

private:
    bool DoGroupsAllow() const;

    bool isAllowed = true;   // the control's own setting, called isInteractable in templates
    bool isPressed = false;
    State state = State::Normal;
};

}  // namespace Engine
