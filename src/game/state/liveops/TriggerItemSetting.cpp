#include "game/state/liveops/TriggerItemSetting.h"

#include "engine/core/Clock.h"
#include "engine/core/Enum.h"
#include "game/foundation/extensions/Int64Extension.h"

namespace Corvex {
namespace {

bool AskedForIt(Placements reason) { return reason == Placements::MenuButton || reason == Placements::OpenShop; }

}  // namespace

void TriggerItemSetting::Assign(const CorvexConfigurable& configurable) {
    ConfigurableSetting::Assign(configurable);
    variantId.SetValue(static_cast<const TriggerConfigurable&>(configurable).variantId);
}

bool TriggerItemSetting::CanActivate(const TriggerConfigurable& item) const {
    if (IsRunning() || !item.IsInsideDateRange()) return false;
    if (!ActivatedBefore() || !item.cooldown) return true;
    return item.cooldown->onlyOnce != true && !offerCooldown.IsRunning(item.GetLongestCooldown());
}

// Starts an offer or a micro event for this player, usually when its popup opens.
void TriggerItemSetting::Activate(const CorvexConfigurable& item, Placements placement, const std::string& reason) {
    ConfigurableSetting::Activate(item, placement, reason);
    isRunning.SetValue(true);
    activationCount.SetValue(GetActivationCount() + 1);
    offerCooldown.Reset();   // the pause after the previous run
    popupCooldown.Reset();   // the pause after the last popup
    GenerateImpressionId();
}

// Offers and small tasks usually start when their popup opens for the first time. Called if the player hasn't seen the popup after
// all, for example because another one has replaced it. Lets the popup open again later. If the offer or task wasn't running
// before, also undoes its start.
void TriggerItemSetting::Postpone(bool wasRunningBefore) {
    popupCooldown.Reset();   // the popup needn't wait until it can open again
    if (wasRunningBefore) return;
    if (IsRunning()) activationCount.SetValue(GetActivationCount() - 1);
    isAvailable.SetValue(false);
    isRunning.SetValue(false);
    impressionId.Reset();   // identifies the run in analytics
}

bool TriggerItemSetting::IsActive(const TriggerConfigurable& item) const {
    return IsRunning() && Engine::Clock::GetUnixMilliseconds() < GetEndTimestamp(item);
}

bool TriggerItemSetting::CanShowPopup(const TriggerConfigurable& item, Placements reason) {
    return AskedForIt(reason) || !popupCooldown.IsSet() || CheckIfDue(item);
}

void TriggerItemSetting::UpdatePopupCooldown(const TriggerConfigurable& item, Placements reason) {
    const auto seconds = item.placement.popup.cooldown.seconds;
    if (!AskedForIt(reason) && seconds) popupCooldown.Start(*seconds);
}

bool TriggerItemSetting::IsExpired(const TriggerConfigurable& item) const {
    return Engine::Clock::GetUnixMilliseconds() >= GetEndTimestamp(item) || !IsInsideDateRange(item);
}

// Ends an offer or a micro event, which is a small task for the player. Then there is a pause before it can come again.
void TriggerItemSetting::EndRun(const TriggerConfigurable& item, std::optional<Placements> placement,
                                ItemEndReason endReason) {
    isAvailable.SetValue(false);
    isRunning.SetValue(false);
    impressionId.Reset();   // identifies this run in analytics
    StartOfferCooldown(item);
    Deactivate(item, placement.value_or(Placements::None), Engine::ToName(endReason));
}

// Called when an offer or a micro event has ended. Starts the pause before it can come again, if the configuration has one.
void TriggerItemSetting::StartOfferCooldown(const TriggerConfigurable& item) {
    const bool hasCooldown = item.GetCooldownSeconds(0).has_value();
    if (!hasCooldown) return;
    // The configuration has a list of pauses, because they can get longer each time.
    const int earlierPauses = cooldownDaysIndex.GetValue();
    cooldownDaysIndex.SetValue(earlierPauses + 1);
    const int seconds = *item.GetCooldownSeconds(/*index=*/earlierPauses);
    // The pause begins at the end date. If the player was away, that may be long ago.
    const auto endDate = Extension::Int64Extension::ToDateTime(GetEndTimestamp(item), /*asLocal=*/false);
    offerCooldown.Start(seconds, /*from=*/std::min(endDate, Engine::Clock::GetUtc()));
}

}  // namespace Corvex
