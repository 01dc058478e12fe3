#include "game/widgets/buttons/AnimatableButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(AnimatableButton)

void AnimatableButton::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, rewardTally, buttonAnimator);
}

void AnimatableButton::AnimateButtonWithRewards() { buttonAnimator->SetTrigger("rewardsWon"); }
void AnimatableButton::AnimateButtonNoRewardsWon() { buttonAnimator->SetTrigger("noRewardsWon"); }
void AnimatableButton::AnimateButtonShine() { buttonAnimator->SetTrigger("playButtonShine"); }

void AnimatableButton::AnimateButtonRewardsSkip(int numRewardsWon) {
    ShowTally(numRewardsWon);
    buttonAnimator->SetTrigger("skipRewards");
}

void AnimatableButton::AnimateRewardTally(int numRewardsWon) {
    ShowTally(numRewardsWon);
    buttonAnimator->SetTrigger("showTally");
}

void AnimatableButton::ShowTally(int numRewardsWon) { rewardTally->SetText(fmt::format("+{}", numRewardsWon)); }

// Returns true if the animation has ended, or if the button has disappeared because its event is over.
bool AnimatableButton::AnimationFinished() const {
    return !GetObject().IsActive() || buttonAnimator->GetState() == "ShowNotification";
}

}  // namespace Corvex
