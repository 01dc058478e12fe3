#include "game/device/LocalNotificationHandler.h"

#include "engine/core/Barrier.h"
#include "engine/core/Strings.h"
#include "engine/scene/ComponentTypes.h"
#include "game/device/LocalizationInitializer.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::LNS {

using Service = ILocalNotificationService;

REGISTER_COMPONENT(LocalNotificationHandler)

void LocalNotificationHandler::OnCreate() {
    if (!Service::instance) return;
    Service::instance->RegisterChannel(Service::ChannelId, "Default channel", "Generic notifications");
    CancelAllNotifications();
}

void LocalNotificationHandler::RegisterNotificationFuncs(const Engine::Object& owner, Generator generator) {
    notificationFunctions.push_back({Engine::Life(owner), std::move(generator)});
}

void LocalNotificationHandler::SetAllowed(bool allowed) {
    isAllowed = allowed;
    if (!isAllowed) CancelAllNotifications();
}

void LocalNotificationHandler::CancelAllNotifications() {
    if (Service::instance) Service::instance->CancelAll();
}

// Notifications are only for the time when the player is away.
void LocalNotificationHandler::OnFocus(bool hasFocus) {
    if (hasFocus) {
        CancelAllNotifications();
    } else {
        ScheduleAllNotifications();
    }
}

// Called when the player leaves the game. Asks all registered functions for notifications that should bring the player back, and
// passes them to the phone, which shows them at their time.
void LocalNotificationHandler::ScheduleAllNotifications() {
    const auto localization = DataFramework::Find<LocalizationInitializer>();
    if (!Service::instance || !isAllowed || !localization || !localization->IsInitialized()) return;
    CancelAllNotifications();
    std::erase_if(notificationFunctions, [](const Registered& registered) { return registered.owner.IsOver(); });
    for (const Registered& registered : notificationFunctions) {
        std::vector<LocalNotification> notifications;
        Engine::Guard([&] { notifications = registered.generator(); }, "while creating notifications");
        for (LocalNotification& notification : notifications) {
            const bool isInFuture = notification.fireDate > Engine::Clock::GetUtc();
            if (!isInFuture || Engine::Trim(notification.title).empty() || Engine::Trim(notification.message).empty()) continue;
            notification.notificationId = ++lastNotificationId;
            notification.fireDate += Engine::Clock::GetPhoneUtc() - Engine::Clock::GetUtc();   // the phone goes by its own clock
            Service::instance->Schedule(Service::ChannelId, notification);
        }
    }
}

}  // namespace Corvex::LNS
