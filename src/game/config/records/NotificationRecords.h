#pragma once

#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/segmentation/Segmentable.h"

namespace Corvex {

struct ConditionWrapper {
    bool isCityLevel = false;   // the bounds count levels within the city
    int minLevel = 0, maxLevel = 0;   // 0: no bound
};

// A reminder that may be shown while the game is closed.
struct NotificationWrapper : Segmentable {
    bool isNextCityLn = false;
    ConditionWrapper condition;
    int priority = 0;   // the lowest wins
    std::vector<std::string> timerIDs;
    std::string locTextTitleId, locTextMessageId;

    FIELDS_AFTER(Segmentable, isNextCityLn, condition, priority, timerIDs, locTextTitleId, locTextMessageId)
};

// How long after the player left the game one of the notifications with its id is shown.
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
