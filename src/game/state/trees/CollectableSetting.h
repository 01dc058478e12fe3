#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// A souvenir, of which so many copies have to be found.
class CollectableSetting : public IndexedSetting {
public:
    CollectableSetting() { AddSyncedSettings(amount, claimed); }

    PROPERTY(int, Amount, amount)
    PROPERTY(bool, Claimed, claimed)   // complete

    void IncreaseAmount(int value, int goal) {
        SetAmount(GetAmount() + value);
        SetClaimed(GetClaimed() || GetAmount() >= goal);
        if (GetClaimed()) SetAmount(goal);
    }

private:
    Setting<int> amount{"amount", 0};
    Setting<bool> claimed{"claimed", false};
};

}  // namespace Corvex
