#pragma once

#include <string>

#include "game/config/records/Bundle.h"

// Opens the popups of the daily wheel and the golden wheel, and grants their prizes.
namespace Corvex::SpinWheel {

void TryToOpen(bool fromEventPage);   // shows a message instead if the player can't spin now
bool Open(bool openGoldenSpin);       // returns false if the wheel has no prizes, or if the player has already used the golden spin

// Both functions grant the prize and mark the spin as used, in the same save. They return what the player got.
Bundle GrantFreePrize(const Bundle& won);
Bundle GrantGoldenPrize(const Bundle& won);

}  // namespace Corvex::SpinWheel
