#pragma once

#include "game/config/records/Bundle.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

// Changes the player's goods, and tells analytics that it was done in the debug menu.
void GrantFromDebugMenu(Bundle& bundle, const UserConsumables::Goods& debits = {});

// Returns how many goods must be added so that the player has `amount` of them. The result is negative if the player has
// more. For goods that last for some time, `held` is in seconds, but `amount` and the result are in minutes.
int GetMissingGoods(GoodType type, int amount, double held);
void SetGoodAmount(GoodType type, int amount);

}  // namespace Corvex
