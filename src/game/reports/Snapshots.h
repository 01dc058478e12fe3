#pragma once

#include <memory>
#include <string>

#include "game/analytics/hub/PlayerSnapshots.h"

namespace Corvex::AnalyticsDataDispatching {

// Returns the current data about the player. Errors are logged and added to the data. They never prevent an event from
// being sent.
std::shared_ptr<const PlayerSnapshots> TakePlayerSnapshots();

std::string GetLocalTimestamp();   // for example "2026-12-23 15:30:00.25"

}  // namespace Corvex::AnalyticsDataDispatching
