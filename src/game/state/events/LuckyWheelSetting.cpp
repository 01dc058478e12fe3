#include "game/state/events/LuckyWheelSetting.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "engine/core/Random.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/LocalNow.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/ports/IRunningEvents.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using Assertions::Assert;
using Engine::Clock;

namespace {

bool HasPrizes(const LuckyWheel* wheel) {
    return wheel && wheel->wedgeAmount > 0 && std::ranges::any_of(wheel->rewards, [&](const LuckyWheel::Reward& reward) {
               return reward.position < wheel->wedgeAmount && GetConfiguration().GetBundleById(reward.bundleId);
           });
}

}  // namespace

LuckyWheelSetting::LuckyWheelSetting(UserProgress& progress)
    : EventSettingOf(progress, "luckyWheel") {
    AddSyncedSettings(nextDailySpinAt, spinUnlockable, claimedNormalSpin, normalSpinClaimedUntil,
                      claimedGoldenSpin, spinStarsCollected, currentSeed);
}

const LuckyWheel* LuckyWheelSetting::GetGoldenConfig() const {
    const LuckyWheel* current = GetCurrentConfig();
    if (!current) return nullptr;
    for (const auto& event : DataFramework::Get<IRunningEvents>()->GetParsedCorvexEvents()) {
        const auto* wheel = dynamic_cast<const LuckyWheel*>(event.get());
        if (wheel && wheel->numericId == current->superLuckyWheelId) return wheel;
    }
    return nullptr;
}

bool LuckyWheelSetting::CheckSpinWheelData() const { return HasPrizes(GetCurrentConfig()) && HasPrizes(GetGoldenConfig()); }

// --- Available spins

LuckyWheelSetting::SpinState LuckyWheelSetting::GetSpinAvailableState() const {
    if (!CheckSpinWheelData()) return SpinState::NoConfiguration;
    if (!spinUnlockable.GetValue()) return SpinState::ClaimedToday;
    return GetMissingStars() > 0 ? SpinState::StarsNeeded : SpinState::Claimable;
}

int LuckyWheelSetting::GetMissingStars() const {
    const LuckyWheel* wheel = GetCurrentConfig();
    return wheel ? std::max(wheel->minStars - GetStarsForSpinCollected(), 0) : 0;
}

bool LuckyWheelSetting::GetPurchasedGoldenSpin() const { return GetPlayer().GetConsumables().GetUnspunGoldenSpins() > 0; }

// The golden wheel chooses a prize, and its inner wheel chooses a factor for the prize. With similar seeds, both would get similar
// random numbers, so some combinations would never occur. Therefore the inner wheel uses the seed of a distant day. With this
// `spread`, all combinations occur as often as they should.
int LuckyWheelSetting::GetSeed(Wheel wheel, int day) {
    constexpr int spread = 2121;
    if (wheel == Wheel::Multiplier) day = day * spread % dayCount;
    return static_cast<int>(wheel) + day * 100;
}

void LuckyWheelSetting::SetStarsForSpinCollected(int stars) {
    spinStarsCollected.SetValue(stars);
    refreshDailySpin();
}

void LuckyWheelSetting::ClaimNormalSpin(const std::string& bundleId) {
    Assert::IsFalse(GetClaimedNormalSpin());
    claimedNormalSpin.SetValue(true);
    normalSpinClaimedUntil.SetValue(GetNextDailySpinAt());
    RefreshSpin();
    ReportStep("SpinWheelFreeRewardClaimed", {{"claimBundleId", bundleId}});
}

void LuckyWheelSetting::ClaimGoldenSpin(const std::string& bundleId) {
    Assert::IsFalse(GetClaimedGoldenSpin());
    UserConsumables& goods = GetPlayer().GetConsumables();
    goods.SetUnspunGoldenSpins(std::max(goods.GetUnspunGoldenSpins() - 1, 0));
    claimedGoldenSpin.SetValue(!GetPurchasedGoldenSpin());   // false if the player has bought another spin, which they can use now
    RefreshSpin();
    ReportStep("SpinWheelGoldenRewardClaimed", {{"claimBundleId", bundleId}});
}

void LuckyWheelSetting::EnableGoldenSpin(const std::string& bundleId) {
    claimedGoldenSpin.SetValue(false);
    RefreshSpin();
    ReportStep("SpinWheelGoldenSpinScreenPurchaseComplete",
               {{"baseSeed", currentSeed.GetValue()},
                {"ticketBundleId", bundleId}});
}

// --- Start of the day

void LuckyWheelSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    EventSetting::Activate(event, placement, reason);
    ReportStep("SpinWheelFreeStatusActive");
    ResetDailySpin();
}

// Older versions used the golden wheel as the daily wheel while the daily wheel was missing from the calendar. An event
// from such a version can end as soon as the daily wheel is available again.
bool LuckyWheelSetting::CanDisableConfigurable(const CorvexConfigurable& event) const {
    const auto& calendar = DataFramework::Get<IRunningEvents>()->GetParsedCorvexEvents();
    const auto isDailyWheel = [](const auto& each) { return each->type == LuckyWheel::eventType && each->IsStandalone(); };
    const bool isObsolete = !GetOwn(event).IsStandalone() && std::ranges::any_of(calendar, isDailyWheel);
    return isObsolete || EventSetting::CanDisableConfigurable(event);
}

std::shared_ptr<void> LuckyWheelSetting::HoldDay() {
    auto held = heldDay.lock();
    if (!held) heldDay = held = std::make_shared<int>();
    return held;
}

void LuckyWheelSetting::UpdateDailySpin() {   // called in each frame
    const LuckyWheel* wheel = GetCurrentConfig();
    if (!wheel || wheel->rewards.empty() || !heldDay.expired()) return;
    const auto hour =
        std::chrono::round<std::chrono::milliseconds>(std::chrono::duration<float, std::ratio<3600>>(wheel->resetHour));
    if (nextDailySpinAt.GetSecondsLeft(std::chrono::days(1) + hour) > 0) return;
    nextDailySpinAt.SetDate(Extension::GetTomorrowAt(hour));
    ResetDailySpin();
}

void LuckyWheelSetting::ResetDailySpin() {
    claimedNormalSpin.SetValue(normalSpinClaimedUntil.GetSecondsLeft(std::chrono::days(2)) > 0);
    claimedGoldenSpin.SetValue(false);
    spinStarsCollected.SetValue(0);
    currentSeed.SetValue(Engine::Random::Range(0, dayCount));
    RefreshSpin();
    ReportStep("SpinWheelFreeStatusNew", {{"baseSeed", currentSeed.GetValue()},
                                          {"localTimeStamp", Clock::GetUnixMilliseconds()},
                                          {"nextTimeStamp", GetNextDailySpinAt()}});
}

void LuckyWheelSetting::RefreshSpin() {
    spinUnlockable.SetValue(!(GetClaimedNormalSpin() && GetClaimedGoldenSpin()));
    refreshDailySpin();
}

// --- Analytics

void LuckyWheelSetting::ReportStep(const std::string& step, const Entries& entries) {
    const LuckyWheel* wheel = GetCurrentConfig();
    if (!wheel) return;
    AdditionalData data;
    for (const auto& [key, value] : entries) data["spinWheel." + key] = value;
    UpdateEventState(*wheel, {}, step, data);
}

EventSetting::AdditionalData LuckyWheelSetting::GetProgression(const CorvexConfigurable&) const {
    const Entries standing = {{"currentSeed", currentSeed.GetValue()},
                              {"collectedStars", GetStarsForSpinCollected()},
                              {"spinUnlockable", spinUnlockable.GetValue()},
                              {"claimedNormalSpin", GetClaimedNormalSpin()},
                              {"claimedGoldenSpin", GetClaimedGoldenSpin()},
                              {"purchasedGoldenSpin", GetPurchasedGoldenSpin()},
                              {"endTimestamp", GetNextDailySpinAt()},
                              {"rewards", lastRewards}};
    AdditionalData data;
    for (const auto& [key, value] : standing) data["spinwheel." + key] = value;
    return data;
}

void LuckyWheelSetting::RecordRewards(bool isFree, const std::string& rewards, const std::string& winBundle, double randomValue) {
    lastRewards = rewards;
    ReportStep(isFree ? "SpinWheelFreeSpinScreenView" : "SpinWheelGoldenSpinScreenView",
               {{"rewards", rewards}, {"winBundle", winBundle}, {"randomValue", static_cast<float>(randomValue)}});
}

EventSetting::AdditionalData LuckyWheelSetting::GetPlayerProgressAdditionalData() const {
    AdditionalData data;
    data["spinUnlockable"] = spinUnlockable.GetValue();
    data["spinStarsCollected"] = GetStarsForSpinCollected();
    data["claimedNormalSpin"] = GetClaimedNormalSpin();
    data["claimedGoldenSpin"] = GetClaimedGoldenSpin();
    data["spinAvailableState"] = Engine::ToName(GetSpinAvailableState());
    return data;
}

}  // namespace Corvex
