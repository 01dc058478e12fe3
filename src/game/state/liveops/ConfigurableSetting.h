#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/core/Clock.h"
#include "game/config/liveops/CorvexConfigurable.h"
#include "game/foundation/settings/SettingTimestamp.h"

namespace Corvex {

class UserProgress;

// Until when something has to wait. Unlike other times it is kept in ticks: tenths of a microsecond since the year 1.
class CooldownSetting : public Setting<> {
public:
    explicit CooldownSetting(std::string name);

    void Start(std::int64_t seconds, Engine::UtcTime from = Engine::Clock::GetUtc());
    bool IsSet() const { return cooldownUntilTimestamp.IsModified(); }   // also when it is over
    Engine::UtcTime GetUntil() const;
    bool IsRunning(std::chrono::seconds longest) const { return !Deadline(GetUntil(), longest).HasPassed(); }

    int TakeIndex();                                                     // the number of the cooldown that now begins

private:
    Setting<std::int64_t> cooldownUntilTimestamp{"cooldownUntilTimestamp", -1};
    Setting<int> cooldownIndex{"cooldownIndex", 0};
};

// What one player did with an item of the calendar: whether it runs for him and since when, and when it may show itself
// again. It is bound to its record once, by number, for records come and go with the documents.
class ConfigurableSetting : public IndexedSetting {
public:
    explicit ConfigurableSetting(UserProgress& userProgress);

    UserProgress& GetUserProgress() const { return userProgress; }

    virtual void Assign(const CorvexConfigurable& configurable);
    bool IsAssigned() const { return id.IsModified(); }

    virtual void Activate(const CorvexConfigurable& configurable, Placements placement, const std::string& reason);
    virtual void Deactivate(const CorvexConfigurable& configurable, Placements placement, const std::string& reason);
    virtual void UpdateConfigurable(const CorvexConfigurable& configurable);   // after each end: the cooldown begins

    virtual bool CanShowConfigurable(const CorvexConfigurable& configurable);  // the first question may begin a delay
    virtual bool CanDisableConfigurable(const CorvexConfigurable& configurable) const;
    virtual bool IsInsideDateRange(const CorvexConfigurable& configurable) const;
    // As it is, or as it were if it began now.
    virtual std::int64_t GetEndTimestamp(const CorvexConfigurable& configurable, bool previewActivation) const;
    bool BeganInFuture() const;   // while the clock went ahead: that ends it

    // A run that ends by its date is kept, for that may be wrong. If it isn't over after all, it goes on, whatever has begun since.
    void KeepRun(std::int64_t started);
    virtual bool CanGoOn(const CorvexConfigurable& configurable) const;
    virtual void GoOn(const CorvexConfigurable& configurable);

    bool IsInCooldown(std::chrono::seconds longest) const { return popupCooldown.IsRunning(longest); }
    Engine::UtcTime GetCooldownUntilDateTime() const { return popupCooldown.GetUntil(); }
    void UpdateReminderTime(const CorvexConfigurable& configurable);
    bool CanShowReminder(const CorvexConfigurable& configurable, Placements placement) const;

    const std::string& GetId() const { return id.GetValue(); }
    int GetNumericId() const { return numericId.GetValue(); }
    bool IsConfigurableActive() const { return isConfigurableActive.GetValue(); }
    const std::string& GetCurrentConfigurableSubId() const { return currentConfigurableSubId.GetValue(); }
    Setting<std::int64_t>& GetStartedTimestamp() { return startedTimestamp; }
    const Setting<std::int64_t>& GetStartedTimestamp() const { return startedTimestamp; }
    Setting<std::string>& GetImpressionId() { return impressionId; }   // ties the reports about one run together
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
