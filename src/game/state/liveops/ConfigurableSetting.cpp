#include "game/state/liveops/ConfigurableSetting.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "game/config/ports/IPlayerFacts.h"
#include "game/foundation/extensions/LocalNow.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/liveops/EndedRuns.h"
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

// Called when an event from the calendar has ended, or when the player has seen a popup from it. Starts the pause before the next
// time.
void ConfigurableSetting::StartCooldown(const CorvexConfigurable& configurable) {
    // The sub-ID stands for one date in the calendar, for example "spring_2024030110". It is saved because some events and popups
    // only come once for each date, see CheckIfDue().
    currentConfigurableSubId.SetValue(configurable.GetSubId());
    const bool hasCooldown = configurable.GetCooldownSeconds(0).has_value();
    if (!hasCooldown) return;
    // The configuration can have a longer cooldown for each time. After the end of its list, the last one is used again.
    const int cooldownIndex = popupCooldown.TakeIndex();
    popupCooldown.Start(*configurable.GetCooldownSeconds(cooldownIndex));
}

// Returns true if an event, offer or popup from the calendar can start or open now. Some of them are configured to wait for a while
// before the first time. The first call starts this wait.
bool ConfigurableSetting::CheckIfDue(const CorvexConfigurable& configurable) {
    const auto& cooldown = configurable.cooldown;
    const bool mustStartFirstWait = cooldown && cooldown->startCooldownSeconds.value_or(0) > 0 && !popupCooldown.IsSet();
    if (mustStartFirstWait) {
        popupCooldown.Start(*cooldown->startCooldownSeconds);
        return false;
    }
    if (!IsInsideDateRange(configurable) || !configurable.FitsSegmentation()) return false;
    // There is a wait before the first time, and after each time. If it seems longer than all configured ones, the device's clock
    // was wrong, and the wait is over.
    const bool mustWait = IsInCooldown(/*maxDuration=*/configurable.GetLongestCooldown());
    if (mustWait) return false;
    // The sub-ID stands for one date in the calendar, for example "spring_2024030110".
    const bool wasShownForThisDate = GetCurrentConfigurableSubId() == configurable.GetSubId();
    if (cooldown && cooldown->onlyOncePerSubId == true && wasShownForThisDate) return false;
    const StartConditionData* triggers = configurable.GetTriggers();
    const int lastLevelNumber = IPlayerFacts::Get().GetMaxEngagedLevel() - 1;   // the level before the furthest started one
    return !triggers || !triggers->reachedLevelNumber || lastLevelNumber >= *triggers->reachedLevelNumber;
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

// Called when an event or offer ends because of the date. The device's clock may be wrong, so this function saves a copy of the
// player's progress, which ResumeRun() can restore. Call this after the rewards were marked as granted. Otherwise the player gets
// them again.
void ConfigurableSetting::KeepRun(std::int64_t started) {
    Engine::Json run = GetJsonDataLocally();
    // Deactivate() may have reset these two values already. The copy needs them as they were before.
    run[startedTimestamp.GetName()] = started;
    run[isConfigurableActive.GetName()] = true;
    userProgress.GetEndedRuns().Keep(GetStringIdentifier(), std::move(run));
}

bool ConfigurableSetting::CanResume(const CorvexConfigurable& configurable) const {
    return userProgress.GetEndedRuns().HasUnfinished(GetStringIdentifier(), configurable);
}

void ConfigurableSetting::ResumeRun(const CorvexConfigurable& configurable) {
    const Engine::Json run = userProgress.GetEndedRuns().TakeUnfinished(GetStringIdentifier(), configurable);
    if (!run.is_null()) SetFromJsonDataLocally(run);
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
