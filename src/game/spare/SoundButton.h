#pragma once

#include "engine/scene/Component.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

// What looks like a button and isn't one. It sounds when it goes down and when it comes up again.
class SoundButton : public Engine::Component {
public:
    enum class ButtonState { Normal, Pressed };

    ButtonState GetLastState() const { return lastState; }
    void SetLastState(ButtonState state);

    SoundEffectType buttonAudioType = SoundEffectType::UIButton;   // its first clip is the press, its second the release

    void Describe(Engine::Fields& fields) override;

private:
    ButtonState lastState = ButtonState::Normal;
};

}  // namespace Corvex
