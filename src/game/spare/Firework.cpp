#include "game/spare/Firework.h"

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(Firework)

// The template of a firework sets these values. Each sound gets a range for its pitch and its volume. `crackleMultiplier` is the
// number of crackles after an explosion.
void Firework::Describe(Engine::Fields& fields) {
    fields("shootSound", shoot.type);
    fields("shootPitch", shoot.pitch);
    fields("shootVolume", shoot.volume);
    fields("explosionSound", explosion.type);
    fields("explosionPitch", explosion.pitch);
    fields("explosionVolume", explosion.volume);
    fields("crackleSound", crackle.type);
    fields("cracklePitch", crackle.pitch);
    fields("crackleVolume", crackle.volume);
    LIST_FIELDS(fields, crackleDelay, crackleMultiplier);
    fields.AddMethod("Play", &Firework::Play);
    fields.AddMethod("Stop", &Firework::Stop);
}

// The particles of this object are rockets. Plays a sound when a rocket starts, and others when it explodes.
void Firework::OnCreate() {
    rockets = GetComponent<Engine::ParticleEmitter>();
    ASSERT_PRESENT(rockets);
    if (!rockets) return;
    rockets->born.Add(this, &Firework::OnShot);
    rockets->died.Add(this, &Firework::OnExploded);
}

void Firework::Play() {
    rockets->Play();
    rockets->Emit(2);
}

void Firework::Stop() {
    rockets->Stop();
    rockets->Clear();
    globalVolumeModifier = 1;
}

void Firework::OnShot(int count) {
    for (int i = 0; i < count; ++i) PlaySound(shoot);
}

// Plays an explosion for each rocket, and several crackles after it.
void Firework::OnExploded(int count) {
    constexpr float secondsBetweenCrackles = 0.1f;
    for (int i = 0; i < count; ++i) {
        PlaySound(explosion);
        for (int crack = 0; crack < crackleMultiplier; ++crack) PlaySound(crackle, crackleDelay + secondsBetweenCrackles * crack);
    }
}

// Plays a sound with a random pitch and volume, so that no two rockets sound the same.
void Firework::PlaySound(const Sound& sound, float delay) {
    const float pitch = Engine::Random::Range(sound.pitch.from, sound.pitch.to);
    const float volume = Engine::Random::Range(sound.volume.from, sound.volume.to) * globalVolumeModifier;
    auto& audio = AudioController::GetInstance();
    if (delay > 0) {
        audio.PlayRandomAudioDelayed(sound.type, delay, pitch, volume);
    } else {
        audio.PlayRandomAudio(sound.type, pitch, volume);
    }
}

}  // namespace Corvex
