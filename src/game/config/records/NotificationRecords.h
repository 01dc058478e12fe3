#pragma once

#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/segmentation/Segmentable.h"

namespace Corvex {

struct ConditionWrapper {
    bool isCityLevel = false;   // if true, minLevel and maxLevel count from the start of the city
    int minLevel = 0, maxLevel = 0;   // 0 means no limit
};

// A reminder that the device can show while the game is closed.
struct NotificationWrapper : Segmentable {
    bool isNextCityLn = false;
    ConditionWrapper condition;
    int priority = 0;   // the lowest number is preferred
    std::vector<std::string> timerIDs;
    std::string locTextTitleId, locTextMessageId;

    FIELDS_AFTER(Segmentable, isNextCityLn, condition, priority, timerIDs, locTextTitleId, locTextMessageId)
};

// When the player has left the game, a notification with this timer ID is shown after this time.
struct TimerWrapper {
    std::string id;
    double sendAfterHours = 0, sendAfterMinutes = 0, sendAfterSeconds = 0;
};

struct LocalNotificationsWrapper {
    std::vector<NotificationWrapper> notifications;
    std::vector<TimerWrapper> timers;
};

struct LocalNotificationConfigurationWrapper {
    LocalNotificationsWrapper localNotifications;
};

}  // namespace Corvex
