#pragma once

#include <string>

#include "game/config/records/ExperimentRecords.h"
#include "game/words/GoodType.h"

namespace Corvex {

// What the player gets when he first learns of a power-up or booster: the bundle that an experiment names, or else so many. There
// need not be any experiment.
void GiveFirstStock(GoodType good, std::string ConfigurationDelta::*experiment, int count);

}  // namespace Corvex
