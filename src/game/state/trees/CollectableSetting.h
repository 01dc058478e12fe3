#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// A souvenir. The player needs several copies to complete it.
class CollectableSetting : public IndexedSetting {
public:
    CollectableSetting() { AddSyncedSettings(amount, claimed); }

    PROPERTY(int, Amount, amount)
    PROPERTY(bool, Claimed, claimed)   // true if the souvenir is complete

    // Adds copies of the souvenir. The souvenir is complete with `requiredAmount` copies, and never has more.
    void IncreaseAmount(int value, int requiredAmount) {
        SetAmount(GetAmount() + value);
        SetClaimed(GetClaimed() || GetAmount() >= requiredAmount);
        if (GetClaimed()) SetAmount(requiredAmount);
    }

private:
    Setting<int> amount{"amount", 0};
    Setting<bool> claimed{"claimed", false};
};

}  // namespace Corvex
