#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/config/documents/NotificationRules.h"
#include "game/debug/DebugInfoItem.h"
#include "game/debug/DebugListTab.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

// A notification in the debug menu, with its time, and whether this player gets it.
class DebugNotificationInfo : public BaseInfoItem {
public:
    DebugNotificationInfo(NotificationWrapper notification, std::vector<TimerWrapper> timers)
        : notification(std::move(notification)), timers(std::move(timers)) {}

    // Describes a notification. Its row is green if the player can get it, yellow if they don't belong to its target group, and red
    // if it is for players at other levels.
    State GetState() override {
        const WorldLevelIndex furthestLevel = GetPlayer().GetProgress().GetMax();
        const bool isForThisLevel = FitsCondition(notification, furthestLevel);
        return {.name = notification.locTextTitleId + '\n' + notification.locTextMessageId,
                .info = Describe(furthestLevel),
                .color = !notification.FitsSegmentation() ? SegmentationUnfitColor
                         : isForThisLevel                 ? ValidSegmentationColor
                                                          : InvalidSegmentationColor,
                .isActive = {}};
    }

private:
    // Returns the text of the notification, when it is sent, and which levels the player must have reached. Some notifications
    // announce the next city (`isNextCityLn`), so their text depends on the player's furthest level.
    std::string Describe(WorldLevelIndex furthestLevel) const {
        std::string text = fmt::format("Config:\n- locTextTitleId: {}\n- localizedTitle: \n\"{}\"\n", notification.locTextTitleId,
                                       Translate(notification.locTextTitleId));
        text += fmt::format("- locTextMessageId: {}\n- localizedMessage: \n\"{}\"\n", notification.locTextMessageId,
                            GetLocalizedMessage(notification, furthestLevel));
        text += fmt::format("- isNextCityLn: {}\n- priority: {}\n\nTimers:\n", ToWord(notification.isNextCityLn),
                            notification.priority);
        for (const std::string& id : notification.timerIDs) {
            const auto timer = std::ranges::find(timers, id, &TimerWrapper::id);
            if (timer == timers.end()) continue;
            text += fmt::format("- id: {}\n  - sendAfter: {:02.0f}:{:02.0f}:{:02.0f}\n", id, timer->sendAfterHours,
                                timer->sendAfterMinutes, timer->sendAfterSeconds);
        }
        const auto& [isCityLevel, minLevel, maxLevel] = notification.condition;
        return text + fmt::format("\nCondition:\n- isCityLevel: {}\n- minLevel: {}\n- maxLevel: {}\n", ToWord(isCityLevel),
                                  minLevel, maxLevel);
    }

    NotificationWrapper notification;
    std::vector<TimerWrapper> timers;
};

class DebugNotificationsTab : public DebugListTab {
protected:
    void AddRows() override {
        const auto* document = DataFramework::Get<GameConfigBehaviour>()->GetLocalNotificationConfiguration().GetConfiguration();
        if (!document) return;
        const auto& [notifications, timers] = document->localNotifications;
        for (const NotificationWrapper& notification : notifications) {
            Add<DebugInfoRow>().Init(std::make_shared<DebugNotificationInfo>(notification, timers));
        }
    }
};
REGISTER_COMPONENT(DebugNotificationsTab)

}  // namespace Corvex
