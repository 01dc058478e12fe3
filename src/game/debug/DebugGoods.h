#pragma once

#include "game/config/records/Bundle.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

// What testers give themselves or take away is reported as such.
void GrantFromDebugMenu(Bundle& bundle, const UserConsumables::Goods& debits = {});

// How many of a good have to come so that the player has that amount; to go, if less than 0. Of goods that last for a
// while it is an amount of minutes, and the player has so many seconds.
int GetMissingGoods(GoodType type, int amount, double held);
void SetGoodAmount(GoodType type, int amount);

}  // namespace Corvex
