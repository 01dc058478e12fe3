#pragma once

#include "engine/input/Input.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

// The sound of a click. It stands before the control's own component, so that it is heard before what the click does.
class ButtonSoundProvider : public Engine::Component, public Engine::IPointerClickHandler {
public:
    void OnPointerClick(const Engine::PointerEvent& event) override;
    void Describe(Engine::Fields& fields) override;

private:
    SoundEffectType btnSound = SoundEffectType::UIButton;
};

}  // namespace Corvex::Zuzivaz
