#pragma once

#include "engine/input/Input.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

// Plays the sound of a click. In templates, put it before the control's own component, so that the sound
// starts before the click has any effect.
class ButtonSoundProvider : public Engine::Component, public Engine::IPointerClickHandler {
public:
    void OnPointerClick(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

private:
    SoundEffectType btnSound = SoundEffectType::UIButton;
};

}  // namespace Corvex::Zuzivaz
