#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// A souvenir. The player needs several copies to complete it.
class CollectableSetting : public IndexedSetting {
public:
    CollectableSetting() { AddSyncedSettings(amount, claimed); }

    PROPERTY(int, Amount, amount)
    PROPERTY(bool, Claimed, claimed)   // true if the souvenir is complete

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
