#pragma once

#include "engine/graphics/Particles.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

// Plays sounds for a particle effect: a shot for each new particle, and an explosion and crackling for each particle that
// ends.
class Firework : public Engine::Component {
public:
    void Play();
    void Stop();

    float GetGlobalVolumeModifier() const { return globalVolumeModifier; }
    void SetGlobalVolumeModifier(float modifier) { globalVolumeModifier = modifier; }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    struct Sound {
        SoundEffectType type = SoundEffectType::None;
        Engine::Span pitch = {0.75f, 1.25f}, volume = {0.25f, 0.75f};
    };

    void OnShot(int count);
    void OnExploded(int count);
    void PlaySound(const Sound& sound, float delay = 0);

    Sound shoot, explosion, crackle;
    float crackleDelay = 0.25f;   // in seconds after the explosion
    float crackleMultiplier = 3;
    float globalVolumeModifier = 1;
    Engine::Handle<Engine::ParticleEmitter> rockets;
};

}  // namespace Corvex
