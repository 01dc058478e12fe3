#pragma once

#include "game/widgets/buttons/AnimatableButton.h"
#include "game/words/MainScreenRewardType.h"

namespace Corvex {

struct ProgressStruct;

// Base class for buttons on the level map that receive rewards for won levels. After each won level,
// MainScreenRewardView finds these buttons among the level map's children, calls TakeNewRewardCount(), and lets the rewards
// fly to them.
class RewardedButton : public AnimatableButton {
public:
    virtual MainScreenRewardType GetRewardType() const = 0;
    // Returns how many rewards the player has won since they left the map. Some buttons only report each reward once, so call this
    // once after each level.
    virtual int TakeNewRewardCount(const ProgressStruct& progress) const = 0;
};

}  // namespace Corvex
