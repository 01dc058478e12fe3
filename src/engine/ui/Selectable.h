#pragma once

#include "engine/scene/Component.h"

namespace Engine {

// What the player can operate: buttons, toggles, text fields.
class Selectable : public Component {
public:
    // Its own setting; it answers only if every CanvasGroup above allows it, too.
    bool GetInteractable() const { return isInteractable; }
    virtual void SetInteractable(bool interactable);
    virtual bool IsInteractable() const;

    void Describe(Fields& fields) override;

protected:
    enum class State { Normal, Pressed, Disabled };
    virtual void DoStateTransition(State state, bool instant) {}
    void RefreshState(bool instant = false);   // each frame, and whenever something changed
    void SetPressed(bool pressed);
    bool IsPressed() const { return isPressed; }

    void OnEnable() override { RefreshState(true); }
    void OnUpdate() override { RefreshState(); }
    void OnDisable() override { isPressed = false; }

private:
    bool DoGroupsAllow() const;

    bool isInteractable = true;
    bool isPressed = false;
    State state = State::Normal;
};

}  // namespace Engine
