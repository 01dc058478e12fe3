#include "game/config/documents/LocalNotificationConfiguration.h"

#include <algorithm>
#include <stdexcept>

#include "game/config/GameConfigBehaviour.h"
#include "game/config/documents/NotificationRules.h"
#include "game/config/ports/IPlayerFacts.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex {

template class BaseConfiguration<LocalNotificationConfigurationWrapper>;

namespace {

using Extension::GenericEnumerableExtensions;

bool IsBeforeLastCity(WorldLevelIndex furthest) {
    const auto* last = FindConfiguration() ? FindConfiguration()->GetLastCity(true) : nullptr;
    return last && furthest.worldIndex < last->cityId;
}

// Returns an empty text if there is no translation. Translate() would return the key, and the notification would show the key.
std::string FindText(const std::string& key) {
    const std::string text = Translate(key);
    return text == key ? std::string() : text;
}

bool HasTexts(const NotificationWrapper& notification, WorldLevelIndex furthest) {
    return !FindText(notification.locTextTitleId).empty() && !GetLocalizedMessage(notification, furthest).empty();
}

template <class T>
std::chrono::microseconds ToMicroseconds(double count) {
    return std::chrono::duration_cast<std::chrono::microseconds>(
        std::chrono::duration<double, typename T::period>(count));
}

}  // namespace

bool FitsCondition(const NotificationWrapper& notification, WorldLevelIndex furthest) {
    const ConditionWrapper& condition = notification.condition;
    int level = furthest.levelIndex + 1;
    if (!condition.isCityLevel) level = FindConfiguration() ? FindConfiguration()->GetAbsoluteLevelIndex(furthest) + 1 : 1;
    return (condition.minLevel == 0 || level >= condition.minLevel) &&
           (condition.maxLevel == 0 || level <= condition.maxLevel);
}

std::string GetLocalizedMessage(const NotificationWrapper& notification, WorldLevelIndex furthest) {
    if (!notification.isNextCityLn) return FindText(notification.locTextMessageId);
    const auto* city = FindConfiguration() ? FindConfiguration()->GetNextCity(furthest.worldIndex) : nullptr;
    const std::string cityName = city ? city->cityName : std::string();
    return FindText(Extension::StringExtensions::FormatWith(notification.locTextMessageId, cityName));
}

void LocalNotificationConfiguration::OnLoaded() {
    if (!configuration) return;
    const auto& [notifications, timers] = configuration->localNotifications;
    if (notifications.empty() != timers.empty()) {
        throw std::runtime_error("notifications and timers must be both filled or empty/null.");
    }
    const bool hasTimers =
        std::ranges::none_of(notifications, &std::vector<std::string>::empty, &NotificationWrapper::timerIDs);
    if (!hasTimers) throw std::runtime_error("notifications must have at least 1 timerId.");
}

std::vector<LNS::LocalNotification> LocalNotificationConfiguration::GenerateLocalNotifications() const {
    std::vector<LNS::LocalNotification> generated;
    if (!configuration) return generated;
    const WorldLevelIndex furthest = IPlayerFacts::Get().GetMax();
    for (const TimerWrapper& timer : configuration->localNotifications.timers) {
        const NotificationWrapper* notification = PickFor(timer, furthest);
        if (!notification) continue;
        generated.push_back({
            .title = FindText(notification->locTextTitleId),
            .message = GetLocalizedMessage(*notification, furthest),
            .fireDate = Engine::Clock::GetUtc() + ToMicroseconds<std::chrono::hours>(timer.sendAfterHours) +
                        ToMicroseconds<std::chrono::minutes>(timer.sendAfterMinutes) +
                        ToMicroseconds<std::chrono::seconds>(timer.sendAfterSeconds),
        });
    }
    return generated;
}

// Picks a random notification among those with the lowest priority number.
const NotificationWrapper* LocalNotificationConfiguration::PickFor(const TimerWrapper& timer, WorldLevelIndex furthest) const {
    std::vector<const NotificationWrapper*> candidates;
    for (const NotificationWrapper& notification : configuration->localNotifications.notifications) {
        if (std::ranges::find(notification.timerIDs, timer.id) == notification.timerIDs.end()) continue;
        if (!FitsCondition(notification, furthest) || !notification.FitsSegmentation()) continue;
        if (!(notification.isNextCityLn && IsBeforeLastCity(furthest)) && !HasTexts(notification, furthest)) continue;

        if (!candidates.empty() && notification.priority > candidates[0]->priority) continue;
        if (!candidates.empty() && notification.priority < candidates[0]->priority) candidates.clear();
        candidates.push_back(&notification);
    }
    return candidates.empty() ? nullptr : GenericEnumerableExtensions::Random(candidates);
}

}  // namespace Corvex
