#pragma once

#include "engine/animation/Animator.h"
#include "engine/text/Text.h"

namespace Corvex {

// An event's button on the map, to which the rewards of a level fly.
class AnimatableButton : public Engine::Component {
public:
    virtual void AnimateButtonWithRewards();
    virtual void AnimateButtonNoRewardsWon();
    virtual void AnimateButtonRewardsSkip(int numRewardsWon);
    virtual void AnimateButtonShine();
    virtual void AnimateRewardTally(int numRewardsWon);
    virtual bool AnimationFinished() const;

    void Describe(Engine::Fields& fields) override;

    Engine::Handle<Engine::Text> rewardTally;
    Engine::Handle<Engine::Animator> buttonAnimator;

private:
    void ShowTally(int numRewardsWon);
};

}  // namespace Corvex
