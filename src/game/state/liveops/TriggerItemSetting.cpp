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

// An offer or a micro event may have ended too early because the device's clock was wrong. Restores this earlier run if it isn't
// over yet. It replaces a run that has started since then.
void TriggerItemSetting::ResumeIfPossible(const TriggerConfigurable& item) {
    if (!CanResume(item)) return;
    const std::int64_t started = GetStartedTimestamp().GetValue();
    // The run that is replaced has a start date in the future. Either that date is wrong, or the clock is wrong now. In the second
    // case, the run can resume when the clock is right again.
    const bool seemsToStartLater = IsRunning() && started > Engine::Clock::GetUnixMilliseconds();
    if (seemsToStartLater) KeepRun(started);
    ResumeRun(item);
}

bool TriggerItemSetting::IsExpired(const TriggerConfigurable& item) const {
    return Engine::Clock::GetUnixMilliseconds() >= GetEndTimestamp(item) || !IsInsideDateRange(item);
}

// Ends the current run of an offer or a micro event, and starts the pause before the next run. If the run may have ended by
// mistake, keeps a copy, so that it can resume.
void TriggerItemSetting::EndRun(const TriggerConfigurable& item, std::optional<Placements> shownReason,
                                ItemEndReason endReason) {
    // The device's clock may be wrong, or the item may only be invalid until the next configuration arrives. Players who have
    // bought a part of an offer may still get the rest.
    const bool mayResume = IsExpired(item) || IsPartlyBought() || !item.IsValid();
    if (endReason == ItemEndReason::Expired && mayResume) KeepRun(GetStartedTimestamp().GetValue());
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
    Deactivate(item, shownReason.value_or(Placements::None), Engine::ToName(endReason));
}

}  // namespace Corvex
