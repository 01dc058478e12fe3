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

void TriggerItemSetting::Activate(const CorvexConfigurable& item, Placements placement, const std::string& reason) {
    ConfigurableSetting::Activate(item, placement, reason);
    isRunning.SetValue(true);
    activationCount.SetValue(GetActivationCount() + 1);
    offerCooldown.Reset();
    popupCooldown.Reset();
    GenerateImpressionId();
}

void TriggerItemSetting::Postpone(bool wasRunning) {
    popupCooldown.Reset();
    if (wasRunning) return;
    if (IsRunning()) activationCount.SetValue(GetActivationCount() - 1);
    isAvailable.SetValue(false);
    isRunning.SetValue(false);
    impressionId.Reset();
}

bool TriggerItemSetting::IsActive(const TriggerConfigurable& item) const {
    return IsRunning() && Engine::Clock::GetUnixMilliseconds() < GetEndTimestamp(item);
}

bool TriggerItemSetting::CanShowPopup(const TriggerConfigurable& item, Placements reason) {
    return AskedForIt(reason) || !popupCooldown.IsSet() || CanShowConfigurable(item);
}

void TriggerItemSetting::UpdatePopupCooldown(const TriggerConfigurable& item, Placements reason) {
    const auto seconds = item.placement.popup.cooldown.seconds;
    if (!AskedForIt(reason) && seconds) popupCooldown.Start(*seconds);
}

bool TriggerItemSetting::CanResume(const CorvexConfigurable& configurable) const {
    const auto& item = static_cast<const TriggerConfigurable&>(configurable);
    return ConfigurableSetting::CanResume(item) && item.IsValid() && item.FitsInVersionSegmentation();
}

void TriggerItemSetting::ResumeIfPossible(const TriggerConfigurable& item) {
    if (!CanResume(item)) return;
    const std::int64_t started = GetStartedTimestamp().GetValue();
    if (IsRunning() && started > Engine::Clock::GetUnixMilliseconds()) KeepRun(started);
    ResumeRun(item);
}

bool TriggerItemSetting::IsExpired(const TriggerConfigurable& item) const {
    return Engine::Clock::GetUnixMilliseconds() >= GetEndTimestamp(item) || !IsInsideDateRange(item);
}

void TriggerItemSetting::EndRun(const TriggerConfigurable& item, std::optional<Placements> shownReason,
                                ItemEndReason endReason) {
    const bool mayBeWrong = IsExpired(item) || IsOwed() || !item.IsValid();
    if (endReason == ItemEndReason::Expired && mayBeWrong) KeepRun(GetStartedTimestamp().GetValue());
    isAvailable.SetValue(false);
    isRunning.SetValue(false);
    impressionId.Reset();
    if (item.GetCooldownSeconds(0)) {
        const int index = cooldownDaysIndex.GetValue();
        cooldownDaysIndex.SetValue(index + 1);
        // The cooldown starts at the item's end date. That may be long ago if the player was away.
        const auto end = Extension::Int64Extension::ToDateTime(GetEndTimestamp(item), false);
        offerCooldown.Start(*item.GetCooldownSeconds(index), std::min(end, Engine::Clock::GetUtc()));
    }
    Deactivate(item, shownReason.value_or(Placements::None), Engine::ToName(endReason));
}

}  // namespace Corvex
