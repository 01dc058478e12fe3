#pragma once

#include "game/foundation/settings/Setting.h"

namespace Corvex {

// A souvenir. The player needs several copies to complete it.
class CollectableSetting : public IndexedSetting {
public:
    CollectableSetting() { AddSyncedSettings(amount, claimed); }

    // PROPERTY declares GetAmount() and SetAmount(), which read and change the saved value `amount`.
    PROPERTY(int, Amount, amount)      // how many copies of the souvenir the player has
    PROPERTY(bool, Claimed, claimed)   // true if the souvenir is complete

    // Gives the player some copies of the souvenir. With `requiredAmount` copies, the souvenir is complete.
    void IncreaseAmount(int newCopies, int requiredAmount) {
        SetAmount(GetAmount() + newCopies);
        if (GetAmount() >= requiredAmount) SetClaimed(true);
        // Surplus copies are lost. And a complete souvenir stays complete, even if a new version of the game requires more copies.
        if (GetClaimed()) SetAmount(requiredAmount);
    }

private:
    Setting<int> amount{"amount", 0};
    Setting<bool> claimed{"claimed", false};
};

}  // namespace Corvex
