#pragma once

#include <string>

#include "game/config/records/NotificationRecords.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// FitsCondition() returns true if the reminder is for players whose furthest level is `furthest`. GetLocalizedMessage() returns the
// text that these players see.
bool FitsCondition(const NotificationWrapper& notification, WorldLevelIndex furthest);
std::string GetLocalizedMessage(const NotificationWrapper& notification, WorldLevelIndex furthest);

}  // namespace Corvex
