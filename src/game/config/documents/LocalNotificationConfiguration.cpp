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

// Returns true if the notification has a title and a message in the player's language.
bool HasTexts(const NotificationWrapper& notification, WorldLevelIndex furthest) {
    return !FindText(notification.locTextTitleId).empty() && !GetLocalizedMessage(notification, furthest).empty();
}

template <class T>
std::chrono::microseconds ToMicroseconds(double count) {
    return std::chrono::duration_cast<std::chrono::microseconds>(
        std::chrono::duration<double, typename T::period>(count));
}

}  // namespace

// Notifications remind players of the game while they don't play. Returns true if this one is for players who have come as far as
// the level `furthest`.
bool FitsCondition(const NotificationWrapper& notification, WorldLevelIndex furthest) {
    const ConditionWrapper& condition = notification.condition;
    int levelNumber = 0;
    if (condition.isCityLevel) {   // the limits are for the level's number in its city
        levelNumber = furthest.levelIndex + 1;
    } else {                       // the limits are for its number across all cities
        levelNumber = FindConfiguration() ? FindConfiguration()->GetAbsoluteLevelIndex(furthest) + 1 : 1;
    }
    constexpr int noLimit = 0;
    const bool isTooLow = condition.minLevel != noLimit && levelNumber < condition.minLevel;
    const bool isTooHigh = condition.maxLevel != noLimit && levelNumber > condition.maxLevel;
    return !isTooLow && !isTooHigh;
}

// Returns the message in the player's language. Notifications that announce the next city have a message for each city. The key of
// its text contains the name of the city.
std::string GetLocalizedMessage(const NotificationWrapper& notification, WorldLevelIndex furthest) {
    if (!notification.isNextCityLn) return FindText(notification.locTextMessageId);
    const auto* city = FindConfiguration() ? FindConfiguration()->GetNextCity(furthest.worldIndex) : nullptr;
    const std::string cityName = city ? city->cityName : std::string();
    return FindText(Extension::StringExtensions::FormatWith(notification.locTextMessageId, cityName));
}

// Checks the new document. Each notification needs a timer, which decides when it appears. The exceptions only appear in the log:
// the game uses the document anyway.
void LocalNotificationConfiguration::OnLoaded() {
    if (!configuration) return;
    const auto& [notifications, timers] = configuration->localNotifications;
    if (notifications.empty() != timers.empty()) {
        throw std::runtime_error("notifications and timers must be both filled or empty/null.");
    }
    const bool haveAllTimers =
        std::ranges::none_of(notifications, &std::vector<std::string>::empty, &NotificationWrapper::timerIDs);
    if (!haveAllTimers) throw std::runtime_error("notifications must have at least 1 timerId.");
}

// Called when the player leaves the game. Each timer shows one notification, unless the player comes back before that.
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

// If the player hasn't played for a certain time, their phone reminds them of the game with a notification. Each timer stands for
// such a time. Chooses its notification, or returns null if none fits. `furthest` is the player's furthest level.
const NotificationWrapper* LocalNotificationConfiguration::PickFor(const TimerWrapper& timer, WorldLevelIndex furthest) const {
    std::vector<const NotificationWrapper*> candidates;
    for (const NotificationWrapper& notification : configuration->localNotifications.notifications) {
        const bool isForTimer = std::ranges::find(notification.timerIDs, timer.id) != notification.timerIDs.end();
        const bool isForPlayer = isForTimer && FitsCondition(notification, furthest) && notification.FitsSegmentation();
        if (!isForPlayer) continue;
        // Leaves out notifications that have no text in the player's language. Announcements of the next city always stay. If one
        // without a text is chosen, the phone shows nothing this time, not even a less important notification.
        const bool announcesNextCity = notification.isNextCityLn && IsBeforeLastCity(furthest);
        if (!announcesNextCity && !HasTexts(notification, furthest)) continue;

        // Keeps only the candidates with the lowest priority number, which are the most important ones.
        if (!candidates.empty()) {
            const int lowestPriority = candidates[0]->priority;
            if (notification.priority > lowestPriority) continue;
            if (notification.priority < lowestPriority) candidates.clear();
        }
        candidates.push_back(&notification);
    }
    return candidates.empty() ? nullptr : GenericEnumerableExtensions::Random(candidates);
}

}  // namespace Corvex
