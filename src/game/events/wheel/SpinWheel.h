#pragma once

#include <string>

#include "game/config/records/Bundle.h"

// The way from a button to the wheel, and what the player takes home from there.
namespace Corvex::SpinWheel {

void TryToOpen(bool fromEventPage);   // or tells what is missing
bool Open(bool openGoldenSpin);       // false: there is nothing to turn

// The prize and the mark that this spin was used are saved together. They give what the player got.
Bundle GrantFreePrize(const Bundle& won);
Bundle GrantGoldenPrize(const Bundle& won, float multiplier);

}  // namespace Corvex::SpinWheel
