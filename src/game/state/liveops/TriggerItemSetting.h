#pragma once

#include <cstdint>
#include <optional>

#include "game/config/liveops/TriggerConfigurable.h"
#include "game/state/liveops/ConfigurableSetting.h"

namespace Corvex {

enum class ItemEndReason { SoldOut, Expired, Claimed, OneTimeClosed, OneTimePurchase, GateUnlocked };

// The player's saved state for an offer or a micro event. An item first becomes available, and then active, usually when its
// popup opens. It runs until it ends, and can return after a cooldown. Nothing is saved for items that the player has never had.
class TriggerItemSetting : public ConfigurableSetting {
public:
    using ConfigurableSetting::ConfigurableSetting;

    void Assign(const CorvexConfigurable& configurable) override;
    void MakeAvailable() { isAvailable.SetValue(true); }
    bool IsAvailable() const { return isAvailable.GetValue(); }

    bool CanActivate(const TriggerConfigurable& item) const;
    void Activate(const CorvexConfigurable& item, Placements placement, const std::string& reason) override;
    bool IsActive(const TriggerConfigurable& item) const;
    bool IsRunning() const { return isRunning.GetValue(); }
    void Postpone(bool wasRunningBefore);   // call this if the player didn't see the item's popup, so that it opens again later
    int GetActivationCount() const { return activationCount.GetValue(); }
    bool ActivatedBefore() const { return GetActivationCount() > 0; }

    // The item's popup has a cooldown. The cooldown is ignored if the player taps the item's button or opens the shop.
    bool CanShowPopup(const TriggerConfigurable& item, Placements reason);
    void UpdatePopupCooldown(const TriggerConfigurable& item, Placements reason);

    // Ends the run if one of these is true: the run has expired, its reward was claimed, the item has become invalid, the item is
    // configured to end for this reason, or `force` is set.
    virtual void DeactivateIfPossible(const TriggerConfigurable& item, bool force,
                                      std::optional<Placements> placement, ItemEndReason endReason) = 0;

    int GetVariantId() const { return variantId.GetValue(); }
    bool IsModified() const override { return WasGiven() && ConfigurableSetting::IsModified(); }
    bool IsModifiedLocally() const override { return WasGiven() && ConfigurableSetting::IsModifiedLocally(); }

protected:
    void AddCommonSettings() {
        AddSyncedSettings(isAvailable, isRunning, cooldownDaysIndex, activationCount, offerCooldown);
    }
    void EndRun(const TriggerConfigurable& item, std::optional<Placements> placement, ItemEndReason endReason);
    bool IsExpired(const TriggerConfigurable& item) const;

    Setting<int> variantId{"variantId", 0};

private:
    void StartOfferCooldown(const TriggerConfigurable& item);
    bool WasGiven() const { return IsAvailable() || ActivatedBefore(); }

    Setting<bool> isAvailable{"isAvailable", false};
    Setting<bool> isRunning{"isRunning", false};
    Setting<int> cooldownDaysIndex{"cooldownDaysIndex", 0};
    Setting<int> activationCount{"activationCount", 0};
    CooldownSetting offerCooldown{"offerCooldown"};
};

}  // namespace Corvex
