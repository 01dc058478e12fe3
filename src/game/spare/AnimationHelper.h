#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/words/SoundEffectType.h"

namespace Engine {
class Animator;
class ParticleEmitter;
}  // namespace Engine

namespace Corvex {

// Functions that animation clips can call at certain times:
//
//     <event at="0.4" call="PlaySoundEffect" argument="StarHit"/>
//     <event at="0.5" call="SkeletonSingle" argument="0, Wave"/>
class AnimationHelper : public Engine::Component {
public:
    struct AnimationEvent {
        int skeleton = -1;
        std::string animation;
    };

    void PlaySoundEffect(SoundEffectType type) { Play(type, 0); }
    void PlaySoundEffectIndex0(SoundEffectType type) { Play(type, 0); }
    void PlaySoundEffectIndex1(SoundEffectType type) { Play(type, 1); }
    void PlaySoundEffectIndex2(SoundEffectType type) { Play(type, 2); }
    void PlaySoundEffectIndex3(SoundEffectType type) { Play(type, 3); }
    void PlaySoundEffectIndex4(SoundEffectType type) { Play(type, 4); }
    void PlaySoundEffectIndex5(SoundEffectType type) { Play(type, 5); }
    void PlayRandomSoundEffect(SoundEffectType type);

    void EmitParticles(int amount);
    void CallAttachedEvent(int index);

    void SkeletonLoop(const AnimationEvent& event) { PlaySkeletonAnimation(event, true); }
    void SkeletonSingle(const AnimationEvent& event) { PlaySkeletonAnimation(event, false); }
    void PlaySkeletonAnimation(const AnimationEvent& event, bool loop);
    void SkeletonResetAll();

    void Describe(Engine::Fields& fields) override;

private:
    struct Callback {
        Engine::Handle<Engine::SceneObject> target;
        std::string call, argument;

        void Describe(Engine::Fields& fields);
    };

    void Play(SoundEffectType type, int clipIndex);   // sound effects can have several clips

    Engine::Handle<Engine::ParticleEmitter> particleSystem;
    std::vector<Engine::Handle<Engine::Animator>> skeletons;
    std::vector<std::vector<Callback>> events;
};

}  // namespace Corvex
