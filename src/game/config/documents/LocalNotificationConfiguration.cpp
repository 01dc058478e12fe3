#include "game/config/documents/LocalNotificationConfiguration.h"

#include <algorithm>
#include <stdexcept>

#include "game/config/GameConfigBehaviour.h"
#include "game/config/PlayerFacts.h"
#include "game/foundation/extensions/GenericEnumerableExtension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"

namespace Corvex {

template class BaseConfiguration<LocalNotificationConfigurationWrapper>;
namespace {

using Extension::GenericEnumerableExtension;

bool IsBeforeLastCity() {
    const auto config = DataFramework::Find<GameConfigBehaviour>();
    const auto* last = config ? config->GetGameConfiguration()->GetLastCity(true) : nullptr;
    return last && PlayerFacts::GetMax().worldIndex < last->cityId;
}

bool HasTexts(const NotificationWrapper& notification) {
    return !Translate(notification.locTextTitleId).empty() && !notification.GetLocalizedMessage().empty();
}

template <class T>
std::chrono::microseconds ToMicroseconds(double count) {
    return std::chrono::duration_cast<std::chrono::microseconds>(
        std::chrono::duration<double, typename T::period>(count));
}

}  // namespace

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
    for (const TimerWrapper& timer : configuration->localNotifications.timers) {
        const NotificationWrapper* notification = PickFor(timer);
        if (!notification) continue;
        generated.push_back({
            .title = Translate(notification->locTextTitleId),
            .message = notification->GetLocalizedMessage(),
            .fireDate = Engine::Clock::GetUtc() + ToMicroseconds<std::chrono::hours>(timer.sendAfterHours) +
                        ToMicroseconds<std::chrono::minutes>(timer.sendAfterMinutes) +
                        ToMicroseconds<std::chrono::seconds>(timer.sendAfterSeconds),
        });
    }
    return generated;
}

// One of those with the lowest priority number, by chance.
const NotificationWrapper* LocalNotificationConfiguration::PickFor(const TimerWrapper& timer) const {
    std::vector<const NotificationWrapper*> candidates;
    for (const NotificationWrapper& notification : configuration->localNotifications.notifications) {
        if (std::ranges::find(notification.timerIDs, timer.id) == notification.timerIDs.end()) continue;
        if (!notification.FitsCondition() || !notification.FitsSegmentation()) continue;
        if (!(notification.isNextCityLn && IsBeforeLastCity()) && !HasTexts(notification)) continue;

        if (!candidates.empty() && notification.priority > candidates[0]->priority) continue;
        if (!candidates.empty() && notification.priority < candidates[0]->priority) candidates.clear();
        candidates.push_back(&notification);
    }
    return candidates.empty() ? nullptr : GenericEnumerableExtension::RandomElement(candidates);
}

bool NotificationWrapper::FitsCondition() const {
    const WorldLevelIndex furthest = PlayerFacts::GetMax();
    int level = furthest.levelIndex + 1;
    if (!condition.isCityLevel) {
        const auto config = DataFramework::Find<GameConfigBehaviour>();
        level = config ? config->GetGameConfiguration()->GetAbsoluteLevelIndex(furthest) + 1 : 1;
    }
    return (condition.minLevel == 0 || level >= condition.minLevel) &&
           (condition.maxLevel == 0 || level <= condition.maxLevel);
}

std::string NotificationWrapper::GetLocalizedMessage() const {
    if (!isNextCityLn) return Translate(locTextMessageId);
    const auto config = DataFramework::Find<GameConfigBehaviour>();
    const auto* city = config ? config->GetGameConfiguration()->GetNextCity(PlayerFacts::GetMax().worldIndex) : nullptr;
    return Translate(Extension::StringExtensions::FormatWith(locTextMessageId, city ? city->cityName : std::string()));
}

}  // namespace Corvex
