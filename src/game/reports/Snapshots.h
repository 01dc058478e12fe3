#pragma once

#include <memory>
#include <string>

#include "game/analytics/hub/PlayerSnapshots.h"

namespace Corvex::AnalyticsDataDispatching {

// How the player stands now. No error in here keeps an event from being told.
std::shared_ptr<const PlayerSnapshots> TakePlayerSnapshots();

std::string GetLocalTimestamp();   // "2026-12-23 15:30:00.25"

}  // namespace Corvex::AnalyticsDataDispatching
