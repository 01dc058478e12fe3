#pragma once

#include <string>

#include "game/config/records/ExperimentRecords.h"
#include "game/words/GoodType.h"

namespace Corvex {

// Gives the player `usualCount` of `good`, as the first stock of a power-up or booster. An experiment can replace this with a
// bundle: `experiment` is the field that has the bundle's ID, or null if there is no such field.
void GiveFirstStock(GoodType good, int usualCount, std::string ConfigurationDelta::*experiment);

}  // namespace Corvex
