#include "game/widgets/effects/AnimationSoundBehaviour.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"

namespace Corvex {

REGISTER_COMPONENT(AnimationSoundBehaviour)

void AnimationSoundBehaviour::Describe(Engine::Fields& fields) {
    fields.AddMethod("PlaySound", &AnimationSoundBehaviour::PlaySound);
    fields.AddMethod("PlaySoundIndex2", &AnimationSoundBehaviour::PlaySoundIndex2);
    fields.AddMethod("PlaySoundIndex3", &AnimationSoundBehaviour::PlaySoundIndex3);
}

void AnimationSoundBehaviour::PlaySound(SoundEffectType type) { AudioController::GetInstance().PlayAudio(type); }
void AnimationSoundBehaviour::PlaySoundIndex2(SoundEffectType type) { AudioController::GetInstance().PlayAudio(type, 2); }
void AnimationSoundBehaviour::PlaySoundIndex3(SoundEffectType type) { AudioController::GetInstance().PlayAudio(type, 3); }

}  // namespace Corvex
