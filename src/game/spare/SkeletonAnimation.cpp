#include "game/spare/SkeletonAnimation.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Skeletal {

using Engine::Animator;

REGISTER_COMPONENT(SkeletonAnimationAdditionBehaviour)
REGISTER_COMPONENT(SkeletonAnimationRewindBehaviour)
REGISTER_COMPONENT(SkeletonAnimationStartDelayBehaviour)

void SkeletonAnimationAdditionBehaviour::SkeletonAnimationStep::Describe(Engine::Fields& fields) {
    AUTHORED(fields, animation, automaticTransition);
}

void SkeletonAnimationAdditionBehaviour::Describe(Engine::Fields& fields) {
    AUTHORED(fields, steps);
    fields.Method("PlayNextAnimation", &SkeletonAnimationAdditionBehaviour::PlayNextAnimation);
}

void SkeletonAnimationAdditionBehaviour::OnEnable() {
    currentStep = 0;
    waiting.clear();
    PlayNextAnimation();
    if (waiting.empty()) return;
    GetComponent<Animator>()->Play(waiting.front());
    waiting.pop_front();
}

void SkeletonAnimationAdditionBehaviour::PlayNextAnimation() {
    bool goesOn = true;
    while (goesOn && currentStep < steps.size()) {
        const SkeletonAnimationStep& step = steps[currentStep++];
        waiting.push_back(step.animation);
        goesOn = step.automaticTransition;
    }
}

void SkeletonAnimationAdditionBehaviour::OnUpdate() {
    if (!CheckRoundOver() || waiting.empty()) return;
    GetComponent<Animator>()->Play(waiting.front());
    waiting.pop_front();
    lastTime = 0;
}

// Returns true if a looping animation has started its next round, or if another animation has ended.
bool SkeletonAnimationAdditionBehaviour::CheckRoundOver() {
    const float time = GetComponent<Animator>()->GetNormalizedTime();
    const bool standsStill = time == lastTime;
    const bool hasBegunAgain = std::floor(time) > std::floor(lastTime);
    lastTime = time;
    return time >= 1 && (standsStill || hasBegunAgain);
}

void SkeletonAnimationAdditionBehaviour::Reset() {
    if (!GetObject().IsActive()) return;
    GetComponent<Animator>()->Rewind();
    GetObject().SetActive(false);
}

void SkeletonAnimationRewindBehaviour::OnCreate() { startsMoving = GetComponent<Animator>()->IsEnabled(); }

void SkeletonAnimationRewindBehaviour::OnDisable() {
    const auto animator = GetComponent<Animator>();
    if (!animator) return;
    animator->Rewind();
    animator->SetEnabled(startsMoving);
}

void SkeletonAnimationStartDelayBehaviour::Describe(Engine::Fields& fields) { AUTHORED(fields, delay); }

void SkeletonAnimationStartDelayBehaviour::OnEnable() {
    if (delay > 0) StartRoutine(StartAfterDelay());
}

Engine::Routine SkeletonAnimationStartDelayBehaviour::StartAfterDelay() {
    co_await Engine::Seconds{delay};
    GetComponent<Animator>()->SetEnabled(true);
}

}  // namespace Corvex::Skeletal
