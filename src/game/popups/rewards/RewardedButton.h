#pragma once

#include "game/widgets/buttons/AnimatableButton.h"
#include "game/words/MainScreenRewardType.h"

namespace Corvex {

struct ProgressStruct;

// An event's button that stands on the level map and counts what levels bring to its event. It finds the map's reward view
// by standing there: after a won level that asks each button, and lets pieces fly to those that have won something.
class RewardedButton : public AnimatableButton {
public:
    virtual MainScreenRewardType GetRewardType() const = 0;
    virtual int CountRewards(const ProgressStruct& progress) const = 0;   // since the player left the map; 0: none
};

}  // namespace Corvex
