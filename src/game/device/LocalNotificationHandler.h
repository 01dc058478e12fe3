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
    int notificationId = 0;   // given when it is scheduled
    std::string data;         // of a message from outside: a JSON object of texts
    int applicationIconBadgeNumber = 0;
};

// What shows reminders on the device, by its clock, also while the game isn't running.
class ILocalNotificationService {
public:
    static constexpr const char* ChannelId = "lanternharbor_notifications";

    virtual ~ILocalNotificationService() = default;
    virtual void RegisterChannel(const std::string& id, const std::string& name, const std::string& description) = 0;
    virtual void Schedule(const std::string& channelId, const LocalNotification& notification) = 0;
    virtual void CancelAll() = 0;   // those that are shown, too
    virtual std::optional<LocalNotification> TakeLastOpened() = 0;   // which brought the player back, told once

    static inline std::shared_ptr<ILocalNotificationService> instance;
};

// Asks whoever has something to remind the player of whenever he leaves, and forgets it all when he is back.
class LocalNotificationHandler : public Engine::Component {
public:
    using Generator = std::function<std::vector<LocalNotification>()>;

    void RegisterNotificationFuncs(const Engine::Object& owner, Generator generator);   // as long as the owner lives
    void SetAllowed(bool isAllowed);   // by the player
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
