#pragma once

#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// Its rules are still to come: it is saved, and does nothing.
struct DailyChallengeSetting : IndexedSetting {};

}  // namespace Corvex
