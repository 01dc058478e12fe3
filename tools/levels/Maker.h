#pragma once

#include "Picture.h"
#include "Plan.h"
#include "game/board/content/LevelData.h"

namespace Levels {

using Corvex::Zuzivaz::LevelData;

// The same plan always gives the same level.
LevelData MakeLevel(const PlannedLevel& plan, const Gallery& gallery);

}  // namespace Levels
