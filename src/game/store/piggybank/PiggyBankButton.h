#pragma once

#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/rewards/RewardedButton.h"

namespace Corvex {

class PiggyBankStatusIcon;

// The button of the piggy bank on the map. It appears when the player has got the first gold for the piggy
// bank. Gold from a level is counted when it has flown to the button.
class PiggyBankButton : public RewardedButton {
public:
    // Shows the gold after a level. If the button was hidden, it appears with an animation.
    CommandLibrary::CommandEnumerator UpdateProgress(int current);

    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::PiggyGold; }
    int TakeNewRewardCount(const ProgressStruct& progress) const override;
    void AnimateButtonWithRewards() override;
    void AnimateButtonRewardsSkip(int numRewardsWon) override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;

private:
    Engine::Routine FollowSale();
    void ShowGold(int gold);
    void OnGoldChanged();
    void OnStatusChanged();
    void OnPressed();

    Engine::Handle<PiggyBankStatusIcon> piggyBankIcon;
    int shownGold = 0;
};

}  // namespace Corvex
