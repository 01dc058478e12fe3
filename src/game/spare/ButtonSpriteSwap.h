#pragma once

#include "engine/graphics/Image.h"
#include "game/spare/SoundButton.h"

namespace Corvex {

// A button with four looks: normal or pressed, and selected or not. Its content moves down a bit while the button is
// pressed.
class ButtonSpriteSwap : public SoundButton {
public:
    void ShowNormal() { Show(ButtonState::Normal, nullptr, normalOffset); }
    void ShowPressed() { Show(ButtonState::Pressed, pressed, pressedOffset); }
    void ShowNormalSelected() { Show(ButtonState::Normal, normalSelected, normalOffset); }
    void ShowPressedSelected() { Show(ButtonState::Pressed, pressedSelected, pressedSelectedOffset); }

    void UpdateOffset(float offset);   // sets the height of the content

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    void Show(ButtonState state, const Engine::SpriteRef& look, float labelHeight);

    Engine::Handle<Engine::Image> contentImage;
    Engine::SpriteRef normalSelected, pressed, pressedSelected;
    Engine::Handle<Engine::RectTransform> context;
    float normalOffset = 0, pressedOffset = -4, pressedSelectedOffset = -6;
};

}  // namespace Corvex
