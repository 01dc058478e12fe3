#pragma once

#include <vector>

#include "game/config/documents/BaseConfiguration.h"
#include "game/config/records/NotificationRecords.h"
#include "game/device/LocalNotificationHandler.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

extern template class BaseConfiguration<LocalNotificationConfigurationWrapper>;

// Reminders for players who haven't played for a while. Each timer shows one of the notifications that fit the player.
class LocalNotificationConfiguration : public BaseConfiguration<LocalNotificationConfigurationWrapper> {
public:
    LocalNotificationConfiguration() : BaseConfiguration("LocalNotificationConfiguration") {}

    std::vector<LNS::LocalNotification> GenerateLocalNotifications() const;

protected:
    void OnLoaded() override;

private:
    const NotificationWrapper* PickFor(const TimerWrapper& timer, WorldLevelIndex furthest) const;
};

}  // namespace Corvex
