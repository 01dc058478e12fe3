#pragma once

#include <cstdint>
#include <optional>

#include "game/config/liveops/TriggerConfigurable.h"
#include "game/state/liveops/ConfigurableSetting.h"

namespace Corvex {

enum class ItemEndReason { SoldOut, Expired, Claimed, OneTimeClosed, OneTimePurchase, GateUnlocked };

// The saved state of an offer or a micro event. Its manager makes it available at a moment that fits, and then or later
// activates it; from there on it runs until something ends it, and may come again after a cooldown. One that the player
// never got is not worth saving.
class TriggerItemSetting : public ConfigurableSetting {
public:
    using ConfigurableSetting::ConfigurableSetting;
    using ConfigurableSetting::GetEndTimestamp;

    void Assign(const CorvexConfigurable& configurable) override;
    void MakeAvailable() { isAvailable.SetValue(true); }
    bool IsAvailable() const { return isAvailable.GetValue(); }

    bool CanActivate(const TriggerConfigurable& item) const;
    void Activate(const CorvexConfigurable& item, Placements placement, const std::string& reason) override;
    bool IsActive(const TriggerConfigurable& item) const;
    bool IsRunning() const { return isRunning.GetValue(); }
    std::int64_t GetEndTimestamp(const TriggerConfigurable& item) const { return GetEndTimestamp(item, false); }
    void Postpone(bool wasRunning);   // another popup swept away what told of it: the next moment that fits brings it anew
    int GetActivationCount() const { return activationCount.GetValue(); }
    bool ActivatedBefore() const { return GetActivationCount() > 0; }

    // Its popup waits a while each time, but for those who ask for it.
    bool CanShowPopup(const TriggerConfigurable& item, Placements reason);
    void UpdatePopupCooldown(const TriggerConfigurable& item, Placements reason);

    bool CanGoOn(const CorvexConfigurable& item) const override;   // else it would end again at once
    void GoOnIfPossible(const TriggerConfigurable& item);   // it had ended by a wrong date

    // Ends the run if anything calls for it.
    virtual void DeactivateIfPossible(const TriggerConfigurable& item, bool force,
                                      std::optional<Placements> shownReason, ItemEndReason endReason) = 0;

    int GetVariantId() const { return variantId.GetValue(); }
    bool IsModified() const override { return WasGiven() && ConfigurableSetting::IsModified(); }
    bool IsModifiedLocally() const override { return WasGiven() && ConfigurableSetting::IsModifiedLocally(); }

protected:
    void AddRunSettings() {
        AddSyncedSettings(isAvailable, isRunning, cooldownDaysIndex, activationCount, offerCooldown);
    }
    void EndRun(const TriggerConfigurable& item, std::optional<Placements> shownReason, ItemEndReason endReason);
    bool IsExpired(const TriggerConfigurable& item) const;
    virtual bool IsOwed() const { return false; }   // he has paid for some of it, which outlives whatever is wrong for a while

    Setting<int> variantId{"variantId", 0};

private:
    bool WasGiven() const { return IsAvailable() || ActivatedBefore(); }

    Setting<bool> isAvailable{"isAvailable", false};
    Setting<bool> isRunning{"isRunning", false};
    Setting<int> cooldownDaysIndex{"cooldownDaysIndex", 0};
    Setting<int> activationCount{"activationCount", 0};
    CooldownSetting offerCooldown{"offerCooldown"};
};

}  // namespace Corvex
