#pragma once

#include <functional>

#include "engine/scene/Component.h"

namespace Corvex {

struct ProgressStruct;

// Shows on the level map what a won level has brought: from a row of rewards their icons fly to whatever counts them.
// The player has all of it already; until the gold arrives, the map's currency bar leaves it out.
class MainScreenRewardView : public Engine::Component {
public:
    void RefreshGoldWon(int goldObtained) { goldToAdd += goldObtained; }   // by a gift of the level
    int GetGoldAmountWon() const { return goldToAdd; }
    void SetInitialGoldAmount(int goldAmount) { initialGoldAmount = goldAmount; }

    void PlayMainScreenRewardsAnimation(const ProgressStruct& progress, std::function<void()> onComplete);
    void UpdateButtonStatesNoRewardsWon() {}   // instead, when no level was won
    void OnSkipPressed() {}
    bool IsTrailActive() const { return false; }

protected:
    void OnCreate() override;

private:
    int initialGoldAmount = 0;   // when the latest presentation began
    int goldToAdd = 0;           // won since then
};

}  // namespace Corvex
