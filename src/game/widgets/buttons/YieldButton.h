#pragma once

#include <functional>

#include "engine/graphics/Image.h"
#include "game/widgets/buttons/Button.h"

namespace Corvex::UI {

using YieldAction = std::function<Engine::Routine()>;

// A button for actions that take a while, such as joining a club. During the action, the button is locked and shows a spinner. If
// the action fails, the button is unlocked. The action continues even if the button is deactivated.
class YieldButton : public Button {
public:
    void SetYieldListener(YieldAction yieldAction, bool unlockAfterAction);   // replaces the previous action
    void ClearYieldListener();

    void SetLock(bool locked) { SetInteractable(!locked); }
    bool IsYielding() const { return isYielding; }
    bool IsInteractable() const override { return !isYielding && Button::IsInteractable(); }

    const Engine::SpriteRef& GetButtonEnabledSprite() const { return buttonEnabledSprite; }
    void SetButtonEnabledSprite(Engine::SpriteRef sprite);

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void DoStateTransition(State state, bool instant) override;

private:
    static Engine::Routine RunLocked(Engine::Handle<YieldButton> button, YieldAction action, bool unlockAfter);
    void SetYielding(bool yielding);
    void RememberNormalSprite();

    Engine::SpriteRef buttonDisabledSprite, buttonEnabledSprite;
    bool ignoreDisabledSprite = false;
    Engine::Handle<Engine::SceneObject> yieldIndicatorGO;
    Engine::Handle<Engine::Image> buttonImage;

    Engine::Event<>::Token clickListener = 0;
    bool isYielding = false;
};

}  // namespace Corvex::UI
