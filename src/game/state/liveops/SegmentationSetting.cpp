#include "game/state/liveops/SegmentationSetting.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "engine/core/Clock.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/ports/ITriggers.h"
#include "game/state/trees/UserSettings.h"

namespace Corvex {

template class JsonSetting<std::vector<TierInfo>>;

namespace {

using std::chrono::days;

std::int64_t GetToday() {
    const auto midnight = std::chrono::floor<days>(Engine::Clock::GetUtc());
    return std::chrono::milliseconds(midnight.time_since_epoch()).count();
}

// The number of levels that the player has won on a day is saved under a key, the day's midnight in Unix milliseconds.
std::int64_t ReadDay(const std::string& dayKey) {
    std::int64_t midnight = 0;
    std::from_chars(dayKey.data(), dayKey.data() + dayKey.size(), midnight);
    return midnight;
}

std::int64_t AddDays(std::int64_t day, int count) { return day + std::chrono::milliseconds(days(count)).count(); }

double GetDaysSince(std::int64_t timestamp) {
    return static_cast<double>(Engine::Clock::GetUnixMilliseconds() - timestamp) /
           std::chrono::milliseconds(days(1)).count();
}

// Removes repeated values, and keeps the first of each.
template <class T>
void RemoveDuplicates(std::vector<T>& values) {
    for (auto value = values.begin(); value != values.end(); ++value) {
        values.erase(std::remove(value + 1, values.end(), *value), values.end());
    }
}

bool IsPiggyBank(const std::string& productId) { return productId.starts_with("piggyTier") || productId.starts_with("piggyBank"); }

template <class T>
void KeepLast(std::vector<T>& values, int count) {
    if (std::ssize(values) > count) values.erase(values.begin(), values.end() - count);
}

// Returns how much closer a purchase brings the player to a goal. Some goals count purchases, and others the money that the player
// has paid, in cents. `tier` is the price, rounded up to whole dollars.
int GetProgressByPurchase(const MicroEvent::GoalConfig& goal, int tier) {
    if (goal.goal == MicroEvent::Goal::MakePurchases) {
        const float highestIgnoredTier = goal.targetParameter;   // cheap purchases don't count
        return static_cast<float>(tier) > highestIgnoredTier ? 1 : 0;
    }
    if (goal.goal == MicroEvent::Goal::PayDollar) return tier * 100 - 1;   // for example, tier 5 costs $4.99
    return 0;
}

}  // namespace

// Lists what is saved about the player's history: purchases, won levels, and the offers and micro events that they have seen. Micro
// events are small tasks. New offers can depend on this history. A tier is a price, rounded up to whole dollars.
// Each offer and each micro event has a text and a number as its ID. Both are saved, because the configuration can refer to either.
SegmentationSetting::SegmentationSetting(UserSettings& userSettings) : userSettings(userSettings) {
    SetName("segmentation");
    AddSyncedSettings(accountCreationTimestamp, maxTier, totalTier, lastTier, totalPaymentCount, lastBoughtBundleId,
                      boughtBundleIds, seenOfferIds, seenMicroEventIds, unlockedStepIds, finishedMicroEventIds, boughtOfferIds,
                      lastPurchaseTimestamp, lastBoughtPiggyId, lastBoughtPiggyBundleId, boughtPiggyBundleIds,
                      fillsSinceLastBoughtPiggy, seenMicroEventNumericIds, finishedMicroEventNumericIds, seenOfferNumericIds,
                      boughtOfferNumericIds, levelsWonLastDays, latestPurchases);
}

// Counts the levels that the player wins on each day. Forgets days that are more than a week ago.
void SegmentationSetting::CountWonLevel() {
    const std::int64_t today = GetToday();
    for (auto&& [dayKey, wonLevels] : levelsWonLastDays) {
        const bool isOlderThanAWeek = AddDays(ReadDay(dayKey), 7) < today;
        if (isOlderThanAWeek) wonLevels.Reset();
    }
    Setting<int>& wonToday = levelsWonLastDays[std::to_string(today)];
    wonToday.SetValue(wonToday.GetValue() + 1);
}

// Counts the levels that the player has won today and on the `daysCount` days before.
int SegmentationSetting::GetLevelsWonInLastDays(int daysCount) const {
    const std::int64_t today = GetToday();
    int levels = 0;
    for (const auto& [dayKey, wonLevels] : levelsWonLastDays) {
        const std::int64_t day = ReadDay(dayKey);
        const bool isInFuture = day > today;   // the device's clock was ahead on that day
        if (!isInFuture && AddDays(day, daysCount) >= today) levels += wonLevels.GetValue();
    }
    return levels;
}

void SegmentationSetting::SetAccountCreationTimestamp(std::int64_t newValue) {
    if (!accountCreationTimestamp.IsModified() || newValue < GetAccountCreationTimestamp()) {
        accountCreationTimestamp.SetValue(newValue);
    }
}

double SegmentationSetting::GetDaysSinceAccountCreation() const {
    return accountCreationTimestamp.IsModified() ? GetDaysSince(GetAccountCreationTimestamp()) : 0;
}

double SegmentationSetting::GetDaysSinceLastPurchase() const {
    return lastPurchaseTimestamp.IsModified() ? GetDaysSince(lastPurchaseTimestamp.GetValue())
                                              : GetDaysSinceAccountCreation();
}

// Called when the player has bought something with real money, or when the game has learned from the backend what they have paid
// before. In the second case, `tier` is 0. Otherwise it is the price, rounded up to whole dollars. `hasPiggyGold` is true if the
// player has bought the gold that was saved in their piggy bank.
void SegmentationSetting::UpdatePayerState(int tier, const std::string& bundleId, const std::string& productId,
                                           bool hasPiggyGold) {
    const int highestKnownTier = GetTier(TierType::DynamicTier);   // the player's highest price so far, including `tier`
    maxTier.SetValue(std::max(GetMaxTier(), highestKnownTier));
    totalTier.SetValue(GetTotalTier() + tier);
    const bool isNewPurchase = tier >= 1;
    if (isNewPurchase) {
        RecordPurchase(tier, bundleId, productId);
        // A piggy bank doesn't count if `hasPiggyGold` is false, for example because it was bought on another device.
        if (hasPiggyGold && IsPiggyBank(productId)) RecordPiggyBank(bundleId);
    }
    const bool isCountMissing = userSettings.GetIsPayer() && GetTotalPaymentCount() == 0;
    if (isCountMissing) totalPaymentCount.SetValue(1);   // the player has paid before, but the game doesn't know how often
}

// Called when the player has bought something with real money. Saves this, because later offers can be meant for players who have
// bought certain things. `tier` is the price, rounded up to whole dollars.
void SegmentationSetting::RecordPurchase(int tier, const std::string& bundleId, const std::string& productId) {
    const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
    ProgressMicroEvents(tier);   // micro events are small tasks, and in some of them, the player has to buy something
    AddPurchase({tier, now, bundleId, productId});
    totalPaymentCount.SetValue(GetTotalPaymentCount() + 1);
    lastPurchaseTimestamp.SetValue(now);
    lastBoughtBundleId.SetValue(bundleId);
    AppendOnce(boughtBundleIds, bundleId);
}

// Called when the player has bought their piggy bank, with the gold that they had saved in it. Offers can depend on this.
void SegmentationSetting::RecordPiggyBank(const std::string& bundleId) {
    lastBoughtPiggyBundleId.SetValue(bundleId);
    constexpr int noLimit = std::numeric_limits<int>::max();
    AppendOnce(boughtPiggyBundleIds, bundleId, noLimit);   // keeps all IDs, and not only the latest
}

// Adds a purchase to the list of the player's latest purchases. Its `tier` is the price, rounded up to whole dollars.
void SegmentationSetting::AddPurchase(TierInfo purchase) {
    lastTier.SetValue(purchase.tier);
    auto purchases = GetLastTiers();
    purchases.push_back(std::move(purchase));
    while (std::ssize(purchases) > maxStoredTiers) {
        // This isn't always the first purchase in the list, because the device's clock may have been set back.
        const auto oldest = std::ranges::min_element(purchases, {}, &TierInfo::timestamp);
        purchases.erase(oldest);
    }
    latestPurchases.SetParsedValue(purchases);
}

// Returns the average price of the latest purchases, in dollars. `sampleSize` is the number of purchases.
double SegmentationSetting::GetAverageTier(int sampleSize) const {
    auto purchases = GetLastTiers();
    if (purchases.empty()) return 0;
    std::ranges::sort(purchases, {}, &TierInfo::timestamp);
    KeepLast(purchases, sampleSize);
    double sum = 0;
    for (const TierInfo& purchase : purchases) sum += purchase.tier;
    return sum / static_cast<double>(purchases.size());
}

int SegmentationSetting::GetRoundedAverageTier(int sampleSize) const {
    return static_cast<int>(std::round(GetAverageTier(sampleSize)));
}

// Offers choose their bundles by how much the player usually pays. Returns this price in dollars. `type` says how it is calculated.
int SegmentationSetting::GetTier(TierType type) const {
    switch (type) {
        case TierType::MaxTier: return GetMaxTier();
        case TierType::LastTier: return GetLastTier();
        case TierType::AvgTier3: return GetRoundedAverageTier(3);
        case TierType::AvgTier5: return GetRoundedAverageTier(5);
        case TierType::AvgTier10: return GetRoundedAverageTier(10);
        case TierType::DynamicTier: break;
    }
    // DynamicTier is the highest price that the player has ever paid, on any of their phones. The backend sends it with the
    // configuration. If the player pays more, UserSettings::UpdatePayerState() raises it there at once.
    const auto config = DataFramework::Find<GameConfigBehaviour>();
    return config ? config->GetUI().shopPopup.tier : 0;
}

// Adds an ID to a saved list, for example of offers that the player has seen. Drops the oldest IDs if there are too many.
template <class T>
void SegmentationSetting::Append(JsonSetting<std::vector<T>>& ids, const T& id, int maxValues) {
    auto values = ids.GetParsedValue();
    values.push_back(id);
    KeepLast(values, maxValues);
    ids.SetParsedValue(values);
}

// Adds an ID to a saved list, for example to the list of all bundles that the player has bought. No ID is in the list twice. If
// there are more than `maxValues`, the oldest ones are dropped.
template <class T>
void SegmentationSetting::AppendOnce(JsonSetting<std::vector<T>>& ids, const T& id, int maxValues) {
    auto values = ids.GetParsedValue();
    values.push_back(id);
    RemoveDuplicates(values);   // keeps the first of each, so an ID that was already in the list stays at its place
    KeepLast(values, maxValues);
    ids.SetParsedValue(values);
}

template void SegmentationSetting::Append(JsonSetting<Texts>&, const std::string&, int);
template void SegmentationSetting::Append(JsonSetting<Numbers>&, const int&, int);
template void SegmentationSetting::AppendOnce(JsonSetting<Texts>&, const std::string&, int);
template void SegmentationSetting::AppendOnce(JsonSetting<Numbers>&, const int&, int);

// Locks a step in a chain of micro events (ME). The list contains the steps that the player has unlocked.
void SegmentationSetting::RemoveChainedME(const std::string& meId) {
    auto ids = GetChainedMEId();
    const auto found = std::ranges::find(ids, meId);
    if (found != ids.end()) ids.erase(found);
    unlockedStepIds.SetParsedValue(ids);
}

// Micro events are small tasks for the player. Some of them form a chain: the player has to finish one task to unlock the next one.
// Called when they have finished the whole chain, and can start it again. Forgets their progress in all of its tasks.
void SegmentationSetting::LockAndResetSteps(const std::vector<const MicroEvent*>& chain) {
    for (const MicroEvent* task : chain) {
        RemoveChainedME(task->id);   // locks the task, until the player has finished the one before it
        userSettings.GetMicroEvents()[*task].Reset();
    }
}

// Called when the player has bought something with real money. Micro events are small tasks with a reward. In some, they have
// to buy something. In others, an expensive purchase leads to a better reward. `tier` is the price, rounded up to whole dollars.
void SegmentationSetting::ProgressMicroEvents(int tier) {
    if (DataFramework::IsNull()) return;   // the game is quitting
    for (auto& [microEvent, state] : DataFramework::Get<ITriggers>()->GetMicroEvents().GetActive()) {
        const bool canBeUpgraded = microEvent->minTier > 0;
        if (canBeUpgraded && tier >= microEvent->minTier) state->Upgrade();
        const int progress = microEvent->goal ? GetProgressByPurchase(*microEvent->goal, tier) : 0;
        if (progress > 0) state->ProgressFor(*microEvent, progress);
    }
}

}  // namespace Corvex
