#pragma once

#include <deque>
#include <vector>

#include "engine/animation/Animator.h"

// Components for characters with an Animator on the same object.
namespace Corvex::Skeletal {

// Plays a list of animations. After each step without an automatic transition, it waits for QueueNextAnimations().
class SkeletonAnimationAdditionBehaviour : public Engine::Component {
public:
    void QueueNextAnimations();   // starts when the current animation has ended
    void Reset();   // goes back to the first frame, and hides the object

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnUpdate() override;

private:
    struct SkeletonAnimationStep {
        std::string animation;
        bool automaticTransition = false;   // if set, the next step starts when this one has ended

        void Describe(Engine::Fields& fields);
    };
    void PlayNextInQueue();
    bool HasReachedEnd();

    std::vector<SkeletonAnimationStep> steps;
    std::size_t currentStep = 0;
    std::deque<std::string> queue;   // animations that start when the current one has ended
    float lastTime = 0;
};

// Resets the animation when the object is hidden. So it starts from the beginning when the object is shown again.
class SkeletonAnimationRewindBehaviour : public Engine::Component {
protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    bool startsByItself = true;   // false if the template has disabled the animator
};

// Starts an animation some time after the object was shown. The animator must be disabled at first.
class SkeletonAnimationStartDelayBehaviour : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    Engine::Routine StartAfterDelay();

    float delay = 0;   // in seconds
};

}  // namespace Corvex::Skeletal
