#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/Clock.h"
#include "game/config/liveops/CorvexConfigurable.h"
#include "game/foundation/settings/SettingTimestamp.h"

namespace Corvex {

class UserProgress;

// The end of a cooldown. Unlike other times, it is saved in ticks: units of 100 nanoseconds since the year 1.
class CooldownSetting : public Setting<> {
public:
    explicit CooldownSetting(std::string name);

    void Start(std::int64_t seconds, Engine::UtcTime from = Engine::Clock::GetUtc());
    bool IsSet() const { return cooldownUntilTimestamp.IsModified(); }   // true if a cooldown was ever started, even if it is over
    Engine::UtcTime GetUntil() const;
    bool IsRunning(std::chrono::seconds maxDuration) const { return !Deadline(GetUntil(), maxDuration).HasPassed(); }

    int TakeIndex();                                                     // returns 0 for the first call, then 1, and so on

private:
    Setting<std::int64_t> cooldownUntilTimestamp{"cooldownUntilTimestamp", -1};
    Setting<int> cooldownIndex{"cooldownIndex", 0};
};

// The player's saved state for an item of the calendar: whether the item is running, when it started, and when its popup may open
// again. The item's record is found by id and number, because reloading the configuration replaces all records.
class ConfigurableSetting : public IndexedSetting {
public:
    explicit ConfigurableSetting(UserProgress& userProgress);

    UserProgress& GetUserProgress() const { return userProgress; }

    virtual void Assign(const CorvexConfigurable& configurable);
    bool IsAssigned() const { return id.IsModified(); }

    virtual void Activate(const CorvexConfigurable& configurable, Placements placement, const std::string& reason);
    virtual void Deactivate(const CorvexConfigurable& configurable, Placements placement, const std::string& reason);
    virtual void StartCooldown(const CorvexConfigurable& configurable);   // call this after a run or a popup

    // Returns true if the item can start or open now. If the item has a `startCooldownSeconds`, the first call only starts this
    // cooldown, and returns false.
    virtual bool CheckIfDue(const CorvexConfigurable& configurable);
    virtual bool CanDisableConfigurable(const CorvexConfigurable& configurable) const;
    virtual bool IsInsideDateRange(const CorvexConfigurable& configurable) const;
    // Returns the end of the current run. If no run has started, returns the end date in the calendar. If `asIfStartedNow` is
    // set, returns when a run that starts now would end.
    std::int64_t GetEndTimestamp(const CorvexConfigurable& configurable, bool asIfStartedNow = false) const;
    bool BeganInFuture() const;   // true if the device's clock was ahead when the run started; such runs end at once

    bool IsInCooldown(std::chrono::seconds maxDuration) const { return popupCooldown.IsRunning(maxDuration); }
    Engine::UtcTime GetCooldownUntilDateTime() const { return popupCooldown.GetUntil(); }
    void UpdateReminderTime(const CorvexConfigurable& configurable);
    bool CanShowReminder(const CorvexConfigurable& configurable, Placements placement) const;

    const std::string& GetId() const { return id.GetValue(); }
    int GetNumericId() const { return numericId.GetValue(); }
    bool IsConfigurableActive() const { return isConfigurableActive.GetValue(); }
    const std::string& GetCurrentConfigurableSubId() const { return currentConfigurableSubId.GetValue(); }
    Setting<std::int64_t>& GetStartedTimestamp() { return startedTimestamp; }
    const Setting<std::int64_t>& GetStartedTimestamp() const { return startedTimestamp; }
    Setting<std::string>& GetImpressionId() { return impressionId; }   // identifies the run in analytics
    const Setting<std::string>& GetImpressionId() const { return impressionId; }
    void GenerateImpressionId();

protected:
    CooldownSetting popupCooldown{"popupCooldown"};
    Setting<std::string> currentConfigurableSubId{"currentConfigurableSubId", ""};
    Setting<std::string> impressionId{"impressionId", ""};

private:
    UserProgress& userProgress;
    Setting<std::string> id{"id", ""};
    Setting<bool> isConfigurableActive{"isConfigurableActive", false};
    Setting<int> numericId{"numericId", -1};
    Setting<std::int64_t> startedTimestamp{"startedTimestamp", 0};
    SettingTimestamp nextReminderTime{"reminderTimestamp", 0};
};

}  // namespace Corvex
