#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Clock.h"
#include "engine/scene/Component.h"

namespace Corvex::LNS {

struct LocalNotification {
    std::string title, message;
    Engine::UtcTime fireDate;
    int notificationId = 0;   // set when the notification is scheduled
    std::string data;         // JSON with texts, for notifications from a server
    int applicationIconBadgeNumber = 0;
};

// Shows notifications at the scheduled time, even if the game isn't running. The time refers to the device's clock.
class ILocalNotificationService {
public:
    static constexpr const char* ChannelId = "lanternharbor_notifications";

    virtual ~ILocalNotificationService() = default;
    virtual void RegisterChannel(const std::string& id, const std::string& name, const std::string& description) = 0;
    virtual void Schedule(const std::string& channelId, const LocalNotification& notification) = 0;
    virtual void CancelAll() = 0;   // removes scheduled notifications, and notifications that are already shown
    // The notification that the player has tapped to open the game. It is only returned once.
    virtual std::optional<LocalNotification> TakeLastOpened() = 0;

    static inline std::shared_ptr<ILocalNotificationService> instance;
};

// Schedules all notifications when the player leaves the game, and cancels them when the player comes back.
class LocalNotificationHandler : public Engine::Component {
public:
    using Generator = std::function<std::vector<LocalNotification>()>;

    // `generator` is called whenever the player leaves the game, until `owner` is destroyed.
    void RegisterNotificationFuncs(const Engine::Object& owner, Generator generator);
    void SetAllowed(bool isAllowed);   // if false, no notifications are scheduled
    void CancelAllNotifications();

protected:
    void OnCreate() override;
    void OnFocus(bool hasFocus) override;

private:
    void ScheduleAllNotifications();

    struct Registered {
        Engine::Life owner;
        Generator generator;
    };
    std::vector<Registered> notificationFunctions;
    bool isAllowed = false;
    int lastNotificationId = 0;
};

}  // namespace Corvex::LNS
