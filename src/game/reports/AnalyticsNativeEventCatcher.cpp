#include "game/reports/AnalyticsNativeEventCatcher.h"

#include "engine/core/Barrier.h"
#include "engine/core/JsonRecord.h"
#include "engine/core/Strings.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/World.h"
#include "game/accounts/links/DeeplinkHelper.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AppRecords.h"
#include "game/device/LocalNotificationHandler.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex::AnalyticsDataDispatching {

REGISTER_COMPONENT(AnalyticsNativeEventCatcher)

namespace {

// The device can report a tapped notification late. So the check waits this many seconds after the game gets the focus.
constexpr double notificationDelay = 0.5;

using Payload = std::map<std::string, std::string>;

// Returns an empty result if the payload doesn't have this key, or if its text is blank.
std::optional<std::string> FindText(const Payload& payload, const char* key) {
    const auto found = payload.find(key);
    if (found == payload.end() || Engine::Trim(found->second).empty()) return {};
    return found->second;
}

// Called when the player has opened the game by tapping a notification. Follows the link in the notification if it has one, and
// reports the tap to analytics. `isOnLaunch` is false if the game was already running in the background.
//
// The game itself shows some notifications ("local"). Others come from a server ("push"). Only these have a payload, which contains
// texts such as the link.
void Report(const LNS::LocalNotification& notification, bool isOnLaunch) {
    AnalyticsNotificationData record;
    if (!notification.title.empty()) record.SetTitle(notification.title);
    if (!notification.message.empty()) record.SetMessage(notification.message);
    record.SetBadge(std::to_string(notification.applicationIconBadgeNumber));   // the number on the game's icon

    Payload payload;
    if (!notification.data.empty()) payload = Engine::FromJson<Payload>(Engine::Json::parse(notification.data));
    if (const auto link = FindText(payload, "deeplinkURL")) DataFramework::Get<DeeplinkHelper>()->OpenDeeplinkURL(*link);
    if (const auto campaign = FindText(payload, "campaign")) record.SetFb_push_campaign(campaign);

    AnalyticsDataDispatcher& analytics = *DataFramework::Get<AnalyticsDataDispatcher>();
    const bool isLocal = payload.empty();
    if (isLocal) {
        isOnLaunch ? analytics.FireStartedFromLocalNotification(record)
                   : analytics.FireEnteredForegroundFromLocalNotification(record);
    } else {
        isOnLaunch ? analytics.FireStartedFromPushNotification(record)
                   : analytics.FireEnteredForegroundFromPushNotification(record);
    }
}

}  // namespace

Engine::Routine AnalyticsNativeEventCatcher::CheckWhenMenuIsLoaded() {
    co_await Engine::Until{[] { return Engine::World::Get().FindScene("MenuScene") != nullptr; }};
    hasStarted = true;
    co_await CheckForNotification(/*isOnLaunch=*/true);
}

void AnalyticsNativeEventCatcher::OnFocus(bool hasFocus) {
    if (hasFocus && hasStarted) StartRoutine(CheckForNotification(/*isOnLaunch=*/false));
}

// Finds out whether the player has opened the game by tapping a notification. Waits for a moment first, because the device can
// report that late.
Engine::Routine AnalyticsNativeEventCatcher::CheckForNotification(bool isOnLaunch) {
    co_await Engine::RealSeconds{notificationDelay};
    const auto service = LNS::ILocalNotificationService::instance;
    const auto notification = service ? service->TakeLastOpened() : std::nullopt;
    if (notification) Engine::Guard([&] { Report(*notification, isOnLaunch); }, "while reporting an opened notification");
}

void AnalyticsNativeEventCatcher::OnLowMemory() { Logger::Log(Logger::LogCode::SystemLowMemoryWarning, ""); }

}  // namespace Corvex::AnalyticsDataDispatching
