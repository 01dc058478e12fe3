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

}  // namespace

// In these names, "ME" means micro event, which is a small task with a reward. Offers and micro events have a text and a number as
// IDs. Both are saved, because the configuration can refer to either.
SegmentationSetting::SegmentationSetting(UserSettings& userSettings) : userSettings(userSettings) {
    SetName("segmentation");
    AddSyncedSettings(accountCreationTimestamp, maxTier, totalTier, lastTier, totalPaymentCount, lastBoughtBundleId,
                      boughtBundleIds, seenOfferId, seenMEId, chainedMEId, finishedMEId, boughtOfferId,
                      lastPurchaseTimestamp, lastBoughtPiggyId, lastBoughtPiggyBundleId, boughtPiggyBundleIds,
                      fillsSinceLastBoughtPiggy, seenMEnumericId, finishedMEnumericId, seenOfferNumericId,
                      boughtOfferNumericId, levelsWonLastDays, lastTiers);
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

// Returns how many days have passed from the player's last win until now. Doesn't count wins on days that have begun after
// `ignoreAfter`. If there is no win, returns the days since 1970.
double SegmentationSetting::GetDaysSinceLastWin(Engine::UtcTime ignoreAfter) const {
    const std::int64_t limit = std::chrono::floor<std::chrono::milliseconds>(ignoreAfter.time_since_epoch()).count();
    std::int64_t lastWinDay = 0;
    for (const auto& [dayKey, wonLevels] : levelsWonLastDays) {
        const std::int64_t startOfDay = ReadDay(dayKey);   // in Unix milliseconds
        if (startOfDay < limit) lastWinDay = std::max(lastWinDay, startOfDay);
    }
    return GetDaysSince(lastWinDay);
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

// Records a purchase with real money, so that offers and events can depend on what the player has bought. `tier` is the price,
// rounded up to whole dollars. It is 0 if there was no new purchase. `hasPiggyGold` is true if the bundle came with the gold from
// the player's piggy bank.
void SegmentationSetting::UpdatePayerState(int tier, const std::string& bundleId, const std::string& productId,
                                           bool hasPiggyGold) {
    const int highestKnownTier = GetTier(TierType::DynamicTier);   // UserSettings has already raised it for this purchase
    maxTier.SetValue(std::max(GetMaxTier(), highestKnownTier));
    totalTier.SetValue(GetTotalTier() + tier);
    if (tier >= 1) {
        const std::int64_t now = Engine::Clock::GetUnixMilliseconds();
        ProgressMicroEvents(tier);   // in some of these small tasks, the player has to buy something
        AddPurchase({tier, now, bundleId, productId});
        totalPaymentCount.SetValue(GetTotalPaymentCount() + 1);
        lastPurchaseTimestamp.SetValue(now);
        lastBoughtBundleId.SetValue(bundleId);
        AppendOnce(boughtBundleIds, bundleId);
        // Only count purchases of the piggy bank that came with its gold.
        if (hasPiggyGold && IsPiggyBank(productId)) RecordPiggyBank(bundleId);
    }
    const bool isCountMissing = userSettings.GetIsPayer() && GetTotalPaymentCount() == 0;
    if (isCountMissing) totalPaymentCount.SetValue(1);   // payers have paid at least once
}

// Called when the player has bought their piggy bank, with the gold that they had saved in it. Offers can depend on this.
void SegmentationSetting::RecordPiggyBank(const std::string& bundleId) {
    lastBoughtPiggyBundleId.SetValue(bundleId);
    constexpr int noLimit = std::numeric_limits<int>::max();
    AppendOnce(boughtPiggyBundleIds, bundleId, noLimit);   // keeps all IDs, and not only the latest
}

// Adds a purchase to the saved list, and drops the oldest purchases if there are too many. The list isn't always sorted by date.
void SegmentationSetting::AddPurchase(TierInfo purchase) {
    lastTier.SetValue(purchase.tier);
    auto purchases = GetLastTiers();
    purchases.push_back(std::move(purchase));
    while (std::ssize(purchases) > maxStoredTiers) {
        purchases.erase(std::ranges::min_element(purchases, {}, &TierInfo::timestamp));
    }
    lastTiers.SetParsedValue(purchases);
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
    // The configuration contains a price for this player. UserSettings::UpdatePayerState() raises it if they pay more.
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

// Adds an ID to a saved list, for example of bundles that the player has bought. If the list already contains the ID, nothing
// changes. The oldest IDs are dropped if there are too many.
template <class T>
void SegmentationSetting::AppendOnce(JsonSetting<std::vector<T>>& ids, const T& id, int maxValues) {
    auto values = ids.GetParsedValue();
    values.push_back(id);
    RemoveDuplicates(values);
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
    chainedMEId.SetParsedValue(ids);
}

// Called when the player can start a chain of micro events again. Forgets their progress in all steps of the chain, and locks the
// steps until the player reaches them again.
void SegmentationSetting::LockAndResetSteps(const std::vector<const MicroEvent*>& chain) {
    for (const MicroEvent* step : chain) {
        RemoveChainedME(step->id);   // locks the step
        userSettings.GetMicroEvents()[*step].Reset();
    }
}

// Applies a purchase to all running micro events, which are small tasks for the player. A purchase can upgrade an event, or bring
// the player closer to the event's goal. `tier` is the price, rounded up to whole dollars.
void SegmentationSetting::ProgressMicroEvents(int tier) {
    using Goal = MicroEvent::Goal;
    if (DataFramework::IsNull()) return;
    for (auto& [microEvent, state] : DataFramework::Get<ITriggers>()->GetMicroEvents().GetActive()) {
        const bool canUpgrade = microEvent->minTier > 0;
        if (canUpgrade && tier >= microEvent->minTier) state->Upgrade(*microEvent);
        if (!microEvent->goal) continue;
        const std::optional<Goal> goalType = microEvent->goal->goal;
        const float lastIgnoredTier = microEvent->goal->targetParameter;   // cheaper purchases don't count, either
        if (goalType == Goal::MakePurchases && static_cast<float>(tier) > lastIgnoredTier) state->ProgressFor(*microEvent, 1);
        // This goal counts the cents that the player has paid. Tier 5 costs $4.99.
        if (goalType == Goal::PayDollar) state->ProgressFor(*microEvent, tier * 100 - 1);
    }
}

}  // namespace Corvex
