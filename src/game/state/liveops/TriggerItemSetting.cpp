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
    offerCooldown.Reset();
    popupCooldown.Reset();
    GenerateImpressionId();
}

// Called if the player hasn't seen the popup of an offer or a micro event, for example because another popup has replaced it. The
// popup then opens again later. If the item had only started for this popup, it counts as never started.
void TriggerItemSetting::Postpone(bool wasRunningBefore) {
    popupCooldown.Reset();
    if (wasRunningBefore) return;
    if (IsRunning()) activationCount.SetValue(GetActivationCount() - 1);
    isAvailable.SetValue(false);
    isRunning.SetValue(false);
    impressionId.Reset();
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

bool TriggerItemSetting::CanResume(const CorvexConfigurable& configurable) const {
    const auto& item = static_cast<const TriggerConfigurable&>(configurable);
    return ConfigurableSetting::CanResume(item) && item.IsValid() && item.FitsInVersionSegmentation();
}

// Continues an offer or a micro event that has ended too early because the device's clock was wrong. For example, an offer until
// Friday has ended on Monday, because the clock showed Saturday. If the same item has started again since then, the earlier run
// replaces the new one.
void TriggerItemSetting::ResumeIfPossible(const TriggerConfigurable& item) {
    if (!CanResume(item)) return;
    const std::int64_t newRunStart = GetStartedTimestamp().GetValue();
    const bool isNewRunInFuture = IsRunning() && newRunStart > Engine::Clock::GetUnixMilliseconds();
    if (isNewRunInFuture) KeepRun(newRunStart);   // perhaps the clock is wrong now; then the new run can continue later
    ResumeRun(item);   // replaces the data of the new run by that of the earlier one
}

bool TriggerItemSetting::IsExpired(const TriggerConfigurable& item) const {
    return Engine::Clock::GetUnixMilliseconds() >= GetEndTimestamp(item) || !IsInsideDateRange(item);
}

// Returns true if an offer or a micro event is ending for a reason that can turn out to be wrong. Then it can continue later.
bool TriggerItemSetting::MayEndByMistake(const TriggerConfigurable& item, ItemEndReason endReason) const {
    const bool hasPlayerCausedEnd = endReason != ItemEndReason::Expired;   // for example by buying everything
    if (hasPlayerCausedEnd) return false;
    // `Expired` is used for all other ends, also if the item has become invalid.
    if (IsExpired(item)) return true;        // the device's clock may be wrong
    if (!item.IsValid()) return true;        // the next configuration may correct the item
    return IsPartlyBought();                 // the player may still get the rest of what the offer sells
}

// Ends an offer or a micro event, and starts the pause before it can come again.
void TriggerItemSetting::EndRun(const TriggerConfigurable& item, std::optional<Placements> placement,
                                ItemEndReason endReason) {
    // For example, the device's clock may be wrong. So save the player's progress, with which the item can continue later.
    if (MayEndByMistake(item, endReason)) KeepRun(GetStartedTimestamp().GetValue());
    isAvailable.SetValue(false);
    isRunning.SetValue(false);
    impressionId.Reset();
    const bool hasCooldown = item.GetCooldownSeconds(0).has_value();
    if (hasCooldown) {
        // The configuration can have a longer cooldown for each run. After the end of its list, the last one is used again.
        const int index = cooldownDaysIndex.GetValue();
        cooldownDaysIndex.SetValue(index + 1);
        // The cooldown starts at the item's end date. That may be long ago if the player was away.
        const auto end = Extension::Int64Extension::ToDateTime(GetEndTimestamp(item), /*asLocal=*/false);
        offerCooldown.Start(*item.GetCooldownSeconds(index), std::min(end, Engine::Clock::GetUtc()));
    }
    Deactivate(item, placement.value_or(Placements::None), Engine::ToName(endReason));
}

}  // namespace Corvex
