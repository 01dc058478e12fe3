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
    AddSyncedSettings(nextDailySpinAt, isSpinLeftToday, claimedNormalSpin, hasEverTurned, claimedGoldenSpin, spinStarsCollected,
                      currentSeed);
}

// Finds the golden wheel that belongs to the current daily wheel. Returns null if the calendar doesn't have it.
const LuckyWheel* LuckyWheelSetting::GetGoldenConfig() const {
    const LuckyWheel* dailyWheel = GetCurrentConfig();
    if (!dailyWheel) return nullptr;
    for (const auto& event : DataFramework::Get<IRunningEvents>()->GetParsedCorvexEvents()) {
        const auto* wheel = dynamic_cast<const LuckyWheel*>(event.get());
        if (wheel && wheel->numericId == dailyWheel->superLuckyWheelId) return wheel;
    }
    return nullptr;
}

bool LuckyWheelSetting::CheckSpinWheelData() const { return HasPrizes(GetCurrentConfig()) && HasPrizes(GetGoldenConfig()); }

// --- Available spins

LuckyWheelSetting::SpinState LuckyWheelSetting::GetSpinAvailableState() const {
    if (!CheckSpinWheelData()) return SpinState::NoConfiguration;
    if (!isSpinLeftToday.GetValue()) return SpinState::ClaimedToday;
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

// Uses up the free spin of the day. `bundleId` is what the player has won.
void LuckyWheelSetting::ClaimNormalSpin(const std::string& bundleId) {
    Assert::IsFalse(GetClaimedNormalSpin());
    claimedNormalSpin.SetValue(true);
    hasEverTurned.SetValue(true);
    UpdateSpinLeftToday();
    ReportStep("SpinWheelFreeRewardClaimed", {{"claimBundleId", bundleId}});
}

// Uses up a spin of the golden wheel, which the player has bought. `bundleId` is what they have won.
void LuckyWheelSetting::ClaimGoldenSpin(const std::string& bundleId) {
    Assert::IsFalse(GetClaimedGoldenSpin());
    UserConsumables& goods = GetPlayer().GetConsumables();
    const int spinsLeft = std::max(goods.GetUnspunGoldenSpins() - 1, 0);   // the player may have bought several
    goods.SetUnspunGoldenSpins(spinsLeft);
    claimedGoldenSpin.SetValue(spinsLeft == 0);
    UpdateSpinLeftToday();
    ReportStep("SpinWheelGoldenRewardClaimed", {{"claimBundleId", bundleId}});
}

// Lets the player spin the golden wheel after they have bought a spin, even if they have already used one today.
void LuckyWheelSetting::EnableGoldenSpin(const std::string& bundleId) {
    claimedGoldenSpin.SetValue(false);
    UpdateSpinLeftToday();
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

// Called in each frame. The player can spin the wheel once a day for free. The wheel's day doesn't begin at midnight, but at a
// configured time, for example at 4 am. This function starts the next day when its time has come.
void LuckyWheelSetting::UpdateDailySpin() {
    const LuckyWheel* wheel = GetCurrentConfig();
    if (!wheel || wheel->rewards.empty()) return;
    using Hours = std::chrono::duration<float, std::ratio<3600>>;
    const auto startOfDay = std::chrono::round<std::chrono::milliseconds>(Hours(wheel->resetHour));   // counted from midnight
    // If more time than this seems to be left, the device's clock was wrong when the date of the next day was saved. Then
    // GetSecondsLeft() returns 0, and the next day starts at once.
    const auto longestWait = std::chrono::days(1) + startOfDay;   // from midnight until `startOfDay` tomorrow
    const bool isDayOver = nextDailySpinAt.GetSecondsLeft(/*maxDuration=*/longestWait) <= 0;
    if (!isDayOver) return;
    nextDailySpinAt.SetDate(Extension::GetTomorrowAt(startOfDay));
    ResetDailySpin();
}

// Starts a new day for the spin wheel. The player gets a free spin, but first has to collect some stars for it. Then they can buy
// spins of a golden wheel.
void LuckyWheelSetting::ResetDailySpin() {
    claimedNormalSpin.SetValue(false);
    claimedGoldenSpin.SetValue(false);
    spinStarsCollected.SetValue(0);
    // All prizes of the day are drawn with this seed. So they stay the same if the player closes the wheel and opens it again.
    const int seed = Engine::Random::Range(0, dayCount);   // one of `dayCount` seeds, each of which stands for a day
    currentSeed.SetValue(seed);
    UpdateSpinLeftToday();
    ReportStep("SpinWheelFreeStatusNew", {{"baseSeed", currentSeed.GetValue()},
                                          {"localTimeStamp", Clock::GetUnixMilliseconds()},
                                          {"nextTimeStamp", GetNextDailySpinAt()}});
}

// Updates whether the player has a spin left today: the free one, or one on the golden wheel.
void LuckyWheelSetting::UpdateSpinLeftToday() {
    isSpinLeftToday.SetValue(!(GetClaimedNormalSpin() && GetClaimedGoldenSpin()));
    refreshDailySpin();
}

// --- Analytics

// Reports something that the player has done with the wheel. `entries` are added to the report.
void LuckyWheelSetting::ReportStep(const std::string& step, const Entries& entries) {
    const LuckyWheel* wheel = GetCurrentConfig();
    if (!wheel) return;
    AdditionalData data;
    for (const auto& [key, value] : entries) data["spinWheel." + key] = value;
    ReportProgress(*wheel, /*placement=*/{}, step, data);
}

// Returns the state of the wheel, which is added to all analytics about it. Unlike in ReportStep(), the prefix has no capital
// letter. Analytics expects both.
EventSetting::AdditionalData LuckyWheelSetting::GetProgression(const CorvexConfigurable&) const {
    const Entries state = {{"currentSeed", currentSeed.GetValue()},
                           {"collectedStars", GetStarsForSpinCollected()},
                           {"spinUnlockable", isSpinLeftToday.GetValue()},
                           {"claimedNormalSpin", GetClaimedNormalSpin()},
                           {"claimedGoldenSpin", GetClaimedGoldenSpin()},
                           {"purchasedGoldenSpin", GetPurchasedGoldenSpin()},
                           {"endTimestamp", GetNextDailySpinAt()},
                           {"rewards", lastRewards}};
    AdditionalData data;
    for (const auto& [key, value] : state) data["spinwheel." + key] = value;
    return data;
}

// Called when the player opens a wheel. Its prize is already decided before the wheel turns, so analytics gets it now. `rewards`
// lists all prizes on the wheel, and `winBundle` is the one that the player will win. `randomValue` has decided that.
void LuckyWheelSetting::ReportShownWheel(bool isFree, const std::string& rewards, const std::string& winBundle,
                                         double randomValue) {
    lastRewards = rewards;   // GetProgression() adds this list to all reports about the wheel
    const char* step = isFree ? "SpinWheelFreeSpinScreenView" : "SpinWheelGoldenSpinScreenView";
    ReportStep(step, {{"rewards", rewards}, {"winBundle", winBundle}, {"randomValue", static_cast<float>(randomValue)}});
}

// Players have a free spin of a wheel each day ("normal"), and can buy spins of a golden wheel. Returns which spins they have used,
// for the report about their progress in all events.
EventSetting::AdditionalData LuckyWheelSetting::GetPlayerProgressAdditionalData() const {
    AdditionalData data;
    data["spinUnlockable"] = isSpinLeftToday.GetValue();
    data["spinStarsCollected"] = GetStarsForSpinCollected();
    data["claimedNormalSpin"] = GetClaimedNormalSpin();
    data["claimedGoldenSpin"] = GetClaimedGoldenSpin();
    data["spinAvailableState"] = Engine::ToName(GetSpinAvailableState());
    return data;
}

}  // namespace Corvex
