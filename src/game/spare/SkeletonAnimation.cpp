#include "game/spare/SkeletonAnimation.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex::Skeletal {

using Engine::Animator;

REGISTER_COMPONENT(SkeletonAnimationAdditionBehaviour)
REGISTER_COMPONENT(SkeletonAnimationRewindBehaviour)
REGISTER_COMPONENT(SkeletonAnimationStartDelayBehaviour)

void SkeletonAnimationAdditionBehaviour::SkeletonAnimationStep::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, animation, automaticTransition);
}

void SkeletonAnimationAdditionBehaviour::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, steps);
    fields.AddMethod("PlayNextAnimation", &SkeletonAnimationAdditionBehaviour::QueueNextAnimations);
}

// Starts with the first animation each time the object is shown. The others follow in OnUpdate().
void SkeletonAnimationAdditionBehaviour::OnEnable() {
    currentStep = 0;
    queue.clear();
    QueueNextAnimations();
    if (!queue.empty()) PlayNextInQueue();
}

// Queues the next step, and those that follow it automatically. OnUpdate() plays them.
void SkeletonAnimationAdditionBehaviour::QueueNextAnimations() {
    bool isNextAutomatic = true;
    while (isNextAutomatic && currentStep < steps.size()) {
        const SkeletonAnimationStep& step = steps[currentStep];
        queue.push_back(step.animation);
        isNextAutomatic = step.automaticTransition;
        ++currentStep;
    }
}

// Plays the next animation in the queue when the current one has ended. An animation that repeats itself only stops at its end.
void SkeletonAnimationAdditionBehaviour::OnUpdate() {
    const bool isAtEnd = HasReachedEnd();
    if (!isAtEnd || queue.empty()) return;
    PlayNextInQueue();
    lastTime = 0;   // the next animation starts at its first frame
}

void SkeletonAnimationAdditionBehaviour::PlayNextInQueue() {
    GetComponent<Animator>()->Play(queue.front());
    queue.pop_front();
}

// Called in each frame. Returns true if the animation has ended, so that the next one can begin. If the animation repeats itself,
// returns true each time it begins again.
bool SkeletonAnimationAdditionBehaviour::HasReachedEnd() {
    const float time = GetComponent<Animator>()->GetNormalizedTime();     // 1 at the first end, 2 at the second one, and so on
    const bool standsStill = time == lastTime;                            // after the end, the time doesn't change any more
    const bool hasBegunAgain = std::floor(time) > std::floor(lastTime);   // the animation repeats itself
    lastTime = time;
    const bool hasPlayedOnce = time >= 1;
    return hasPlayedOnce && (standsStill || hasBegunAgain);
}

void SkeletonAnimationAdditionBehaviour::Reset() {
    if (!GetObject().IsActive()) return;
    GetComponent<Animator>()->Rewind();
    GetObject().SetActive(false);
}

void SkeletonAnimationRewindBehaviour::OnCreate() { startsByItself = GetComponent<Animator>()->IsEnabled(); }

// Called when the object is hidden. Goes back to the first frame, so that the animation starts from the beginning the next time. If
// the template has disabled the animator, another component starts it each time the object is shown. So disables it again.
void SkeletonAnimationRewindBehaviour::OnDisable() {
    const auto animator = GetComponent<Animator>();
    if (!animator) return;
    animator->Rewind();
    animator->SetEnabled(startsByItself);
}

void SkeletonAnimationStartDelayBehaviour::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, delay); }

void SkeletonAnimationStartDelayBehaviour::OnEnable() {
    if (delay > 0) StartRoutine(StartAfterDelay());
}

Engine::Routine SkeletonAnimationStartDelayBehaviour::StartAfterDelay() {
    co_await Engine::Seconds{delay};
    GetComponent<Animator>()->SetEnabled(true);
}

}  // namespace Corvex::Skeletal
