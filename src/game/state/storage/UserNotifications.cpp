#include "game/state/storage/UserNotifications.h"

#include "engine/core/Random.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/device/LocalNotificationHandler.h"
#include "game/foundation/extensions/Int64Extension.h"
#include "game/foundation/extensions/LocalNow.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/events/StreakEventSetting.h"
#include "game/state/events/WelcomeWeekSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/ports/IRunningEvents.h"
#include "game/state/ports/ITournaments.h"
#include "game/state/ports/ITriggers.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

using namespace std::chrono_literals;
using Engine::Clock;
using Engine::UtcTime;
using Extension::Int64Extension;
using LNS::LocalNotification;

namespace {

LocalNotification Make(const std::string& title, const std::string& message, UtcTime fireDate) {
    return {Translate(title), Translate(message), fireDate};
}

UtcTime ToTime(std::int64_t milliseconds) { return Int64Extension::ToDateTime(milliseconds, /*asLocal=*/false); }

// Returns the next time when it is 21:00 on that weekday, in local time.
UtcTime GetNextEvening(std::chrono::weekday day) {
    const auto now = Extension::GetLocalNow();
    const auto today = std::chrono::floor<std::chrono::days>(now);
    const std::chrono::days daysLeft = day - std::chrono::weekday(today);
    auto evening = today + daysLeft + 21h;
    if (evening <= now) evening += std::chrono::weeks(1);
    return Extension::ToUtc(evening);
}

// Events start and end at the same moment everywhere, which is at night in some places. A notification could wake the player then.
// If `date` is between midnight and 8 a.m. in local time, returns 8 a.m. instead, unless the event is over by then.
UtcTime AvoidNight(UtcTime date, UtcTime endOfEvent) {
    const auto local = Extension::ToLocal(date);
    const auto morning = std::chrono::floor<std::chrono::days>(local) + 8h;
    if (local >= morning) return date;
    const UtcTime morningInUtc = Extension::ToUtc(morning);
    return morningInUtc < endOfEvent ? morningInUtc : date;
}

UtcTime GetDateOfAnnouncement(const CorvexConfigurable& nextEvent) {
    return AvoidNight(ToTime(nextEvent.GetStartTimestamp()), ToTime(nextEvent.GetEndTimestamp()));
}

UtcTime GetDateOfReminder(UtcTime endOfEvent, int minutesBeforeEnd) {
    return AvoidNight(endOfEvent - std::chrono::minutes(minutesBeforeEnd), endOfEvent);
}

}  // namespace

// Tells the handler how to get the notifications, and whether the player allows them.
void UserNotifications::Register() {
    const auto handler = DataFramework::Get<LNS::LocalNotificationHandler>();
    const auto updatePermission = [this, handler](auto&&...) {
        handler->SetAllowed(userData.GetSettings().GetNotificationsEnabled());
    };
    updatePermission();
    userData.GetSettings().NotificationsEnabledChanged().Add(*handler, updatePermission);
    for (const auto getNotifications : {&UserNotifications::GetRefill, &UserNotifications::GetDailySpinUnused,
                                        &UserNotifications::GetWeeklyTournament, &UserNotifications::GetDailyGift,
                                        &UserNotifications::GetMicroChallenge, &UserNotifications::GetStreakEvent}) {
        handler->RegisterNotificationFuncs(userData, [this, getNotifications] { return (this->*getNotifications)(); });
    }
}

// Tells the player when all their lives are back, unless they still have most of them.
UserNotifications::Notifications UserNotifications::GetRefill() {
    const UserConsumables& consumables = userData.GetConsumables();
    const auto& heart = DataFramework::Get<GameConfigBehaviour>()->GetConsumablesConfiguration().heart;
    if (consumables.GetHearts() > heart.maxHeartCountToScheduleFullHeartNotification) return {};
    return {Make("ln_refilled_title", "ln_refilled_message", consumables.CalcMaxHeartDate())};
}

UserNotifications::Notifications UserNotifications::GetDailySpinUnused() {
    const LuckyWheelSetting& wheel = userData.GetProgress().GetEvent<LuckyWheelSetting>();
    if (!wheel.HasFreeTurn()) return {};
    return {Make("ln_dailySpinUnused_title", "ln_dailySpinUnused_message", Clock::GetUtc() + 60s)};
}

// Announces the weekly tournament on Thursday evening, and reminds the player three hours before it ends.
UserNotifications::Notifications UserNotifications::GetWeeklyTournament() {
    constexpr auto timeToFinish = 3h;
    const ITournament& tournament = DataFramework::Get<ITournaments>()->GetTournament(TournamentTypes::UserBlueStar);
    if (!tournament.CanParticipate()) return {};
    // There are three titles and three messages for each notification. Every title fits every message, so chooses them separately.
    const auto make = [](const std::string& key, UtcTime fireDate) {
        const auto chooseText = [&](const char* part) {
            const int variant = Engine::Random::Range(1, 4);
            return fmt::format("ln_weeklyTournament_{}_{}{}", key, part, variant);
        };
        return Make(chooseText("title"), chooseText("message"), fireDate);
    };
    return {make("start", GetNextEvening(std::chrono::Thursday)), make("finish", tournament.GetEndDate() - timeToFinish)};
}

// Called when the player leaves the game. Reminds them of their next daily gift after one day, and again after two days. The last
// gift of a week is a big one, so its reminders have other texts.
UserNotifications::Notifications UserNotifications::GetDailyGift() {
    const WelcomeWeekSetting& week = userData.GetProgress().GetEvent<WelcomeWeekSetting>();
    if (!week.GetCurrentConfig()) return {};   // the daily gifts haven't started yet
    const bool isBigGiftNext = week.GetCurrentClaimIndex() == WelcomeWeekSetting::days - 1;
    const std::string message = isBigGiftNext ? "weekly_notification_gift" : "daily_notification_gift";
    return {Make("ln_message_title_play_now", message, Clock::GetUtc() + 24h),
            Make("ln_message_title_play_now", message + "_again", Clock::GetUtc() + 48h)};
}

// Called when the player leaves the game. Announces the next small task, and reminds them of an unfinished one before it ends.
UserNotifications::Notifications UserNotifications::GetMicroChallenge() {
    Notifications notifications;
    IMicroEvents& manager = DataFramework::Get<ITriggers>()->GetMicroEvents();
    if (const MicroEvent* next = manager.GetNextEvent()) {
        notifications.push_back(
            Make("mc_notification_startTitle", "mc_notification_startMessage", GetDateOfAnnouncement(*next)));
    }
    for (const auto& [event, setting] : manager.GetActive()) {
        const bool hasReminder = event->endNotificationMinutes >= 1;
        const bool isUnfinished = event->goal && !setting->ReachedTarget();
        if (!hasReminder || !isUnfinished) continue;
        const UtcTime date = GetDateOfReminder(ToTime(setting->GetEndTimestamp(*event)), event->endNotificationMinutes);
        notifications.push_back(Make("mc_notification_endTitle", "mc_notification_endMessage", date));
        break;   // one reminder is enough, even if several tasks are unfinished
    }
    return notifications;
}

// In the streak event, the player climbs a lighthouse by winning levels. Returns the notification that the phone shows about this
// event while the game is closed: a reminder before the running event ends, or the start of the next event.
UserNotifications::Notifications UserNotifications::GetStreakEvent() {
    StreakEventSetting& setting = userData.GetProgress().GetEvent<StreakEventSetting>();
    const StreakEvent* runningEvent = setting.IsActive() ? setting.GetCurrentConfig() : nullptr;
    return runningEvent ? GetStreakEventEnd(*runningEvent) : GetStreakEventStart();
}

// Reminds the player to go on climbing the lighthouse before this event ends.
UserNotifications::Notifications UserNotifications::GetStreakEventEnd(const StreakEvent& event) {
    StreakEventSetting& setting = userData.GetProgress().GetEvent<StreakEventSetting>();
    const UtcTime date = GetDateOfReminder(ToTime(setting.GetEndTimestamp(event)), event.endNotificationMinutes);
    const bool hasReminder = event.endNotificationMinutes > 0;
    const bool isTooLate = date <= Clock::GetUtc();
    const bool hasReachedTop = setting.IsEventCompleted();
    if (!hasReminder || isTooLate || hasReachedTop) return {};
    return {Make("streak_event_notification_endTitle", "streak_event_notification_endMessage", date)};
}

// Announces the next streak event in which the player can take part.
UserNotifications::Notifications UserNotifications::GetStreakEventStart() {
    const int furthestLevel = userData.GetProgress().GetCurrentLevelIndex();
    for (const CorvexEvent* next : DataFramework::Get<IRunningEvents>()->GetFutureEvents()) {
        const auto* event = dynamic_cast<const StreakEvent*>(next);
        if (!event || event->minLevel > furthestLevel) continue;
        if (!event->FitsSegmentation()) continue;   // some events are only for certain groups of players
        return {Make("streak_event_notification_startTitle", "streak_event_notification_startMessage",
                     GetDateOfAnnouncement(*event))};
    }
    return {};
}

}  // namespace Corvex
