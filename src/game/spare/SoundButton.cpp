#include "game/spare/SoundButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"

namespace Corvex {

REGISTER_COMPONENT(SoundButton)

void SoundButton::Describe(Engine::Fields& fields) { AUTHORED(fields, buttonAudioType); }

void SoundButton::SetLastState(ButtonState state) {
    if (state == lastState) return;
    lastState = state;
    AudioController::GetInstance().PlayAudio(buttonAudioType, 1, state == ButtonState::Pressed ? 0 : 1);
}

}  // namespace Corvex
