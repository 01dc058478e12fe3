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

bool TriggerItemSetting::CanResume(const CorvexConfigurable& configurable) const {
    const auto& item = static_cast<const TriggerConfigurable&>(configurable);
    return ConfigurableSetting::CanResume(item) && item.IsValid() && item.FitsInVersionSegmentation();
}

// Continues an offer that has ended too early because the device's clock was wrong. For example, the offer lasts until Friday, but
// it has ended on Monday, because the clock showed Saturday. Now the clock is right again, so the player gets the offer back. The
// same is done for micro events, which are small tasks.
void TriggerItemSetting::ResumeIfPossible(const TriggerConfigurable& item) {
    if (!CanResume(item)) return;
    // After its early end, the offer may have started again, on a date that now lies in the future. ResumeRun() replaces this
    // second run by the first one. But perhaps the clock was right then, and is wrong now. So keeps a copy of the second run.
    const std::int64_t started = GetStartedTimestamp().GetValue();
    const bool hasSecondRun = IsRunning() && started > Engine::Clock::GetUnixMilliseconds();
    if (hasSecondRun) KeepRun(started);
    ResumeRun(item);
}

bool TriggerItemSetting::IsExpired(const TriggerConfigurable& item) const {
    return Engine::Clock::GetUnixMilliseconds() >= GetEndTimestamp(item) || !IsInsideDateRange(item);
}

// Called when an offer ends, or a small task for the player. Returns true if that may turn out to be a mistake. Then the player's
// progress is kept, so that the offer or task can continue later.
bool TriggerItemSetting::MayEndByMistake(const TriggerConfigurable& item, ItemEndReason endReason) const {
    const bool hasPlayerCausedEnd = endReason != ItemEndReason::Expired;   // for example, they have bought everything
    if (hasPlayerCausedEnd) return false;
    // `Expired` stands for all other reasons, and not only for an end date that has passed.
    if (IsExpired(item)) return true;   // the device's clock may be wrong
    if (!item.IsValid()) return true;   // the configuration lacks something, for example a reward, but the next one may have it
    // Otherwise, the offer isn't meant for this version of the game. After the next update, the player may be able to buy the rest.
    return IsPartlyBought();
}

// Ends an offer or a micro event, which is a small task for the player. Then there is a pause before it can come again.
void TriggerItemSetting::EndRun(const TriggerConfigurable& item, std::optional<Placements> placement,
                                ItemEndReason endReason) {
    // For example, the end date may only have passed because the device's clock is wrong. KeepRun() saves a copy of the player's
    // progress, with which the offer or micro event can continue later.
    if (MayEndByMistake(item, endReason)) KeepRun(GetStartedTimestamp().GetValue());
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
