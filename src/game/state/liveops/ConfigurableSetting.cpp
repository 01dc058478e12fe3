#include "game/state/liveops/ConfigurableSetting.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "game/config/ports/IPlayerFacts.h"
#include "game/foundation/extensions/LocalNow.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Clock;
using Engine::UtcTime;
using namespace std::chrono_literals;

namespace {

constexpr UtcTime firstTick = std::chrono::sys_days(std::chrono::year(1) / 1 / 1);
using Ticks = std::chrono::duration<std::int64_t, std::ratio<1, 10000000>>;

std::int64_t ToTicks(UtcTime time) { return Ticks(time - firstTick).count(); }
UtcTime FromTicks(std::int64_t ticks) {
    return firstTick + std::chrono::duration_cast<UtcTime::duration>(Ticks(ticks));
}

// Some events and offers only start when the player has won a certain level. Returns true if they have, or if no level is required.
bool HasReachedRequiredLevel(const CorvexConfigurable& configurable) {
    const int lastWonLevel = IPlayerFacts::Get().GetMaxEngagedLevel() - 1;   // the level before the furthest one that was started
    const StartConditionData* conditions = configurable.GetTriggers();
    return !conditions || !conditions->reachedLevelNumber || lastWonLevel >= *conditions->reachedLevelNumber;
}

}  // namespace

CooldownSetting::CooldownSetting(std::string name) {
    SetName(std::move(name));
    AddSyncedSettings(cooldownUntilTimestamp, cooldownIndex);
}

void CooldownSetting::Start(std::int64_t seconds, UtcTime from) {
    cooldownUntilTimestamp.SetValue(ToTicks(from + std::chrono::seconds(seconds)));
}

UtcTime CooldownSetting::GetUntil() const { return FromTicks(cooldownUntilTimestamp.GetValue()); }

int CooldownSetting::TakeIndex() {
    const int index = cooldownIndex.GetValue();
    cooldownIndex.SetValue(index + 1);
    return index;
}

ConfigurableSetting::ConfigurableSetting(UserProgress& userProgress) : userProgress(userProgress) {
    AddSyncedSettings(popupCooldown, id, isConfigurableActive, currentConfigurableSubId, numericId, startedTimestamp,
                      impressionId, nextReminderTime);
}

void ConfigurableSetting::Assign(const CorvexConfigurable& configurable) {
    Assert::IsFalse(IsAssigned());
    id.SetValue(configurable.id);
    numericId.SetValue(configurable.numericId);
}

void ConfigurableSetting::Activate(const CorvexConfigurable&, Placements, const std::string&) {
    isConfigurableActive.SetValue(true);
    startedTimestamp.SetValue(Clock::GetUnixMilliseconds());
}

void ConfigurableSetting::Deactivate(const CorvexConfigurable&, Placements, const std::string&) {
    startedTimestamp.Reset();
    nextReminderTime.Reset();
    isConfigurableActive.SetValue(false);
}

// Called when an event has ended, or when the player has seen a popup that opens by itself. Starts the pause before it comes again.
void ConfigurableSetting::StartCooldown(const CorvexConfigurable& configurable) {
    // Some events and popups only come once for each of their dates in the calendar. So this saves which date it was, for example
    // "spring_2024030110".
    currentConfigurableSubId.SetValue(configurable.GetSubId());
    const bool hasCooldown = configurable.GetCooldownSeconds(0).has_value();
    if (!hasCooldown) return;
    // The configuration has a list of pauses, because they can get longer each time.
    const int earlierPauses = popupCooldown.TakeIndex();
    popupCooldown.Start(*configurable.GetCooldownSeconds(/*index=*/earlierPauses));
}

// Returns true if an event or offer can start now, or if a popup can open by itself. The calendar says when, how often and for
// which players that happens.
bool ConfigurableSetting::CheckIfDue(const CorvexConfigurable& configurable) {
    const auto& cooldown = configurable.cooldown;
    // Some events, offers and popups don't come at once, but only after a while. The first call of this function starts that wait.
    const bool mustStartFirstWait = cooldown && cooldown->startCooldownSeconds.value_or(0) > 0 && !popupCooldown.IsSet();
    if (mustStartFirstWait) {
        popupCooldown.Start(*cooldown->startCooldownSeconds);
        return false;
    }
    if (!IsInsideDateRange(configurable)) return false;
    if (!configurable.FitsSegmentation()) return false;   // it is meant for other players
    // If the player seems to have to wait longer than `maxDuration`, the device's clock was wrong when the wait began. Then
    // IsInCooldown() returns false.
    if (IsInCooldown(/*maxDuration=*/configurable.GetLongestCooldown())) return false;
    // The sub-ID stands for one date in the calendar, for example "spring_2024030110".
    const bool wasShownForThisDate = GetCurrentConfigurableSubId() == configurable.GetSubId();
    if (cooldown && cooldown->onlyOncePerSubId == true && wasShownForThisDate) return false;
    return HasReachedRequiredLevel(configurable);
}

bool ConfigurableSetting::CanDisableConfigurable(const CorvexConfigurable&) const {
    return IsConfigurableActive() && !startedTimestamp.IsModified();
}

bool ConfigurableSetting::IsInsideDateRange(const CorvexConfigurable& configurable) const {
    return Clock::GetUnixMilliseconds() <= GetEndTimestamp(configurable, false);
}

// Returns true if the run seems to have started more than a day in the future, because the device's clock was wrong at that time.
// Returns false if the clock now shows a date before 2015, because in that case the current date is wrong.
bool ConfigurableSetting::BeganInFuture() const {
    return Clock::GetUtc() > Extension::earliestNow &&
           startedTimestamp.GetValue() > Clock::GetUnixMilliseconds() + std::chrono::milliseconds(24h).count();
}

// Returns when the current run of an event or offer ends. If it isn't running, returns its end in the calendar, or with
// `asIfStartedNow` the end of a run that starts now.
std::int64_t ConfigurableSetting::GetEndTimestamp(const CorvexConfigurable& configurable,
                                                  bool asIfStartedNow) const {
    if (BeganInFuture()) return 0;   // ends the run at once, because the device's clock was wrong when it started
    std::optional<std::int64_t> started;
    if (startedTimestamp.IsModified()) {
        started = startedTimestamp.GetValue();
    } else if (asIfStartedNow) {
        started = Clock::GetUnixMilliseconds();
    }
    return configurable.GetTimestamps(started).end;
}

void ConfigurableSetting::UpdateReminderTime(const CorvexConfigurable& configurable) {
    nextReminderTime.SetDate(Clock::GetUtc() + std::chrono::minutes(configurable.reminderCooldown));
}

bool ConfigurableSetting::CanShowReminder(const CorvexConfigurable& configurable, Placements placement) const {
    return placement == Placements::MenuButton ||
           nextReminderTime.GetSecondsLeft(std::chrono::minutes(configurable.reminderCooldown)) <= 0;
}

void ConfigurableSetting::GenerateImpressionId() {
    if (!impressionId.IsModified()) impressionId.SetValue(Engine::Random::MakeGuid());
}

}  // namespace Corvex
