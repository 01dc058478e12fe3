#include "game/spare/SoundButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"

namespace Corvex {

REGISTER_COMPONENT(SoundButton)

void SoundButton::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, buttonAudioType); }

// Plays a sound when the button is pressed or released.
void SoundButton::ChangeState(ButtonState newState) {
    if (newState == state) return;
    state = newState;
    const int clipIndex = state == ButtonState::Pressed ? 0 : 1;   // the second clip is for a released button
    AudioController::GetInstance().PlayAudio(buttonAudioType, /*pitch=*/1, clipIndex);
}

}  // namespace Corvex
