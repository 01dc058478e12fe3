#include "game/state/liveops/ConfigurableSetting.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "game/config/ports/IPlayerFacts.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/liveops/Cooldowns.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Clock;
using Engine::UtcTime;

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

void CooldownSetting::Start(std::int64_t seconds) {
    cooldownUntilTimestamp.SetValue(ToTicks(Clock::GetUtc() + std::chrono::seconds(seconds)));
}

bool CooldownSetting::IsRunning() const { return ToTicks(Clock::GetUtc()) < cooldownUntilTimestamp.GetValue(); }

std::optional<UtcTime> CooldownSetting::GetUntil() const {
    return IsRunning() ? std::optional(FromTicks(cooldownUntilTimestamp.GetValue())) : std::nullopt;
}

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

void ConfigurableSetting::UpdateConfigurable(const CorvexConfigurable& configurable) {
    currentConfigurableSubId.SetValue(configurable.GetSubId());
    if (!configurable.GetCooldownSeconds(0)) return;
    popupCooldown.Start(*configurable.GetCooldownSeconds(popupCooldown.TakeIndex()));
}

bool ConfigurableSetting::CanShowConfigurable(const CorvexConfigurable& configurable) {
    const auto& cooldown = configurable.cooldown;
    if (cooldown && cooldown->startCooldownSeconds.value_or(0) > 0 && !popupCooldown.IsSet()) {
        popupCooldown.Start(*cooldown->startCooldownSeconds);
        return false;
    }
    if (!IsInsideDateRange(configurable) || !configurable.FitsSegmentation()) return false;
    if (IsCoolingDown(GetCooldownUntilDateTime(), GetLongestCooldown(configurable))) return false;
    const bool isSameRun = GetCurrentConfigurableSubId() == configurable.GetSubId();
    if (cooldown && cooldown->onlyOncePerSubId == true && isSameRun) return false;
    const StartConditionData* triggers = configurable.GetTriggers();
    const int levelIndex = IPlayerFacts::Get().GetMaxEngagedLevel() - 1;
    return !triggers || !triggers->reachedLevelNumber || levelIndex >= *triggers->reachedLevelNumber;
}

bool ConfigurableSetting::CanDisableConfigurable(const CorvexConfigurable&) const {
    return IsConfigurableActive() && !startedTimestamp.IsModified();
}

bool ConfigurableSetting::IsInsideDateRange(const CorvexConfigurable& configurable) const {
    const std::int64_t now = Clock::GetUnixMilliseconds();
    return startedTimestamp.GetValue() <= now && now <= GetEndTimestamp(configurable, false);
}

std::int64_t ConfigurableSetting::GetEndTimestamp(const CorvexConfigurable& configurable,
                                                  bool previewActivation) const {
    std::optional<std::int64_t> started;
    if (startedTimestamp.IsModified()) {
        started = startedTimestamp.GetValue();
    } else if (previewActivation) {
        started = Clock::GetUnixMilliseconds();
    }
    return configurable.GetTimestamps(started).end;
}

void ConfigurableSetting::UpdateReminderTime(const CorvexConfigurable& configurable) {
    nextReminderTime.SetValue(Clock::GetUnixMilliseconds() +
                              std::chrono::milliseconds(std::chrono::minutes(configurable.reminderCooldown)).count());
}

bool ConfigurableSetting::CanShowReminder(Placements placement) const {
    return placement == Placements::MenuButton || Clock::GetUnixMilliseconds() > nextReminderTime.GetValue();
}

void ConfigurableSetting::GenerateImpressionId() {
    if (!impressionId.IsModified()) impressionId.SetValue(Engine::Random::MakeGuid());
}

}  // namespace Corvex
