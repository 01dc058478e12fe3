#pragma once

#include <string>

#include "game/config/records/NotificationRecords.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// Whether a reminder is meant for who has come so far, and what it tells him.
bool FitsCondition(const NotificationWrapper& notification, WorldLevelIndex furthest);
std::string GetLocalizedMessage(const NotificationWrapper& notification, WorldLevelIndex furthest);

}  // namespace Corvex
