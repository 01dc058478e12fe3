#pragma once

#include <deque>
#include <vector>

#include "engine/animation/Animator.h"

// Small helpers for characters that are moved by an animator on the same object.
namespace Corvex::Skeletal {

// Plays a series of states one after another: at first, and with each further call, up to the next that stands alone.
class SkeletonAnimationAdditionBehaviour : public Engine::Component {
public:
    void PlayNextAnimation();
    void Reset();   // back to the first picture, and out of sight

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnUpdate() override;

private:
    struct SkeletonAnimationStep {
        std::string animation;
        bool automaticTransition = false;   // the next one follows by itself

        void Describe(Engine::Fields& fields);
    };
    bool IsRoundOver();

    std::vector<SkeletonAnimationStep> steps;
    std::size_t currentStep = 0;
    std::deque<std::string> waiting;   // until what plays has come to its end
    float lastTime = 0;
};

// Whenever it is shown, it begins anew, and as still as it was made.
class SkeletonAnimationRewindBehaviour : public Engine::Component {
protected:
    void OnCreate() override;
    void OnDisable() override;

private:
    bool startsMoving = true;
};

// Sets an animator that was made still in motion, some time after it is shown.
class SkeletonAnimationStartDelayBehaviour : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;

private:
    Engine::Routine StartAfterDelay();

    float delay = 0;   // seconds
};

}  // namespace Corvex::Skeletal
