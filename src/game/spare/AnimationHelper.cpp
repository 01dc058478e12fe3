#include "game/spare/AnimationHelper.h"

#include "engine/animation/Animator.h"
#include "engine/graphics/Particles.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"

template <>
struct Engine::FieldText<Corvex::AnimationHelper::AnimationEvent> {
    // Reads a text such as "0, Wave": the index of an object in `skeletons`, and the name of its animation.
    static bool Read(const FieldSource& source, Corvex::AnimationHelper::AnimationEvent& value) {
        const auto items = source.GetItems();
        if (items.size() != 2) return false;
        value.animation = items[1].text;
        return FieldText<int>::Read(items[0], value.skeleton);
    }
};

namespace Corvex {

REGISTER_COMPONENT(AnimationHelper)

void AnimationHelper::Callback::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, target, call, argument);
}

// While an animation plays, it can call these functions at certain times, for example to play a sound. The animation's file
// contains the name of the function, and one argument.
void AnimationHelper::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, particleSystem, skeletons, events);   // these members are set in the template of the animated object
    fields.AddMethod("PlaySoundEffect", &AnimationHelper::PlaySoundEffect);
    // Some sound effects have several versions. The argument is the effect, so the name has to contain the number of the version.
    fields.AddMethod("PlaySoundEffectIndex0", &AnimationHelper::PlaySoundEffectIndex0);
    fields.AddMethod("PlaySoundEffectIndex1", &AnimationHelper::PlaySoundEffectIndex1);
    fields.AddMethod("PlaySoundEffectIndex2", &AnimationHelper::PlaySoundEffectIndex2);
    fields.AddMethod("PlaySoundEffectIndex3", &AnimationHelper::PlaySoundEffectIndex3);
    fields.AddMethod("PlaySoundEffectIndex4", &AnimationHelper::PlaySoundEffectIndex4);
    fields.AddMethod("PlaySoundEffectIndex5", &AnimationHelper::PlaySoundEffectIndex5);
    fields.AddMethod("PlayRandomSoundEffect", &AnimationHelper::PlayRandomSoundEffect);
    fields.AddMethod("EmitParticles", &AnimationHelper::EmitParticles);
    fields.AddMethod("CallAttachedEvent", &AnimationHelper::CallAttachedEvent);
    fields.AddMethod("SkeletonLoop", &AnimationHelper::SkeletonLoop);
    fields.AddMethod("SkeletonSingle", &AnimationHelper::SkeletonSingle);
    fields.AddMethod("SkeletonResetAll", &AnimationHelper::SkeletonResetAll);
}

void AnimationHelper::Play(SoundEffectType type, int clipIndex) {
    AudioController::GetInstance().PlayAudio(type, /*pitch=*/1, clipIndex);
}

void AnimationHelper::PlayRandomSoundEffect(SoundEffectType type) {
    AudioController::GetInstance().PlayRandomAudio(type);
}

void AnimationHelper::EmitParticles(int amount) {
    if (amount > 0 && particleSystem) particleSystem->Emit(amount);
}

// Animations call this function at certain times, so that other objects can react. `events` contains a list of functions for each
// of these times, and `index` says which list is meant. If the index is too high, the last list is called.
void AnimationHelper::CallAttachedEvent(int index) {
    if (events.empty()) return;
    const int validIndex = std::clamp(index, 0, static_cast<int>(events.size()) - 1);
    const auto callbacks = events[validIndex];   // a copy, because a callback may destroy this component
    for (const Callback& each : callbacks) {
        if (each.target) each.target->SendMessage(each.call, each.argument);
    }
}

// Shows one of the objects in `skeletons`, and plays an animation on it. The others stay visible until SkeletonResetAll() hides
// them all. Does nothing if there is no such object.
void AnimationHelper::PlaySkeletonAnimation(const AnimationEvent& event, bool loop) {
    if (event.skeleton < 0 || event.skeleton >= static_cast<int>(skeletons.size())) return;
    auto& skeleton = *skeletons[event.skeleton];
    skeleton.GetObject().SetActive(true);
    skeleton.Play(event.animation);
    skeleton.SetLoops(loop);
}

void AnimationHelper::SkeletonResetAll() {
    for (const auto& skeleton : skeletons) skeleton->GetObject().SetActive(false);
}

}  // namespace Corvex
