#pragma once

#include "engine/scene/Component.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

// Plays the sounds of a button on an object that has no Button component.
class SoundButton : public Engine::Component {
public:
    enum class ButtonState { Normal, Pressed };

    ButtonState GetState() const { return state; }
    void ChangeState(ButtonState newState);   // also plays the button's sound

    SoundEffectType buttonAudioType = SoundEffectType::UIButton;   // the first clip is for pressing, the second one for releasing

    void Describe(Engine::Fields& fields) override;

private:
    ButtonState state = ButtonState::Normal;
};

}  // namespace Corvex
