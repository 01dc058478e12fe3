#pragma once

#include <string>

#include "game/config/records/Bundle.h"

// What the player takes home from the wheel.
namespace Corvex::SpinWheel {

// The prize and the mark that this spin was used are saved together. They give what the player got.
Bundle GrantFreePrize(const std::string& bundleId);
Bundle GrantGoldenPrize(const std::string& bundleId, float multiplier);

}  // namespace Corvex::SpinWheel
