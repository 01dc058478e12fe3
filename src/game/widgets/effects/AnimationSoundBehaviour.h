#pragma once

#include "engine/scene/Component.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

// Lets the events of animations play sounds: <event at="0.2" call="PlaySound" argument="StarHit"/>
class AnimationSoundBehaviour : public Engine::Component {
public:
    void PlaySound(SoundEffectType type);
    void PlaySoundIndex2(SoundEffectType type);   // the same clip, twice as high
    void PlaySoundIndex3(SoundEffectType type);   // three times

    void Describe(Engine::Fields& fields) override;
};

}  // namespace Corvex
