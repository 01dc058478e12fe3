#pragma once

#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/rewards/RewardedButton.h"

namespace Corvex {

class PiggyBankStatusIcon;

// The piggy bank beside the road, from the first gold in it on. What a level has put in is shown once it has flown here.
class PiggyBankButton : public RewardedButton {
public:
    CommandLibrary::CommandEnumerator UpdateProgress(int current);   // after a level; the first time it grows

    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::PiggyGold; }
    int CountRewards(const ProgressStruct& progress) const override;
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
    void OnPressed();

    Engine::Handle<PiggyBankStatusIcon> piggyBankIcon;
    int shownGold = 0;
};

}  // namespace Corvex
