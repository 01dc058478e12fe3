#pragma once

#include "engine/scene/Component.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

// Lets animations play sounds. Example: <event at="0.2" call="PlaySound" argument="StarHit"/>
class AnimationSoundBehaviour : public Engine::Component {
public:
    void PlaySound(SoundEffectType type);
    void PlaySoundIndex2(SoundEffectType type);   // plays the sound with twice the pitch
    void PlaySoundIndex3(SoundEffectType type);   // plays the sound with three times the pitch

    void Describe(Engine::Fields& fields) override;
};

}  // namespace Corvex
