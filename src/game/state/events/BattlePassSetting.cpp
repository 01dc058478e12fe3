#include "game/state/events/BattlePassSetting.h"

#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataEntry;

BattlePassSetting::BattlePassSetting(UserProgress& progress)
    : EventSettingOf(progress, "battlePass") {
    AddSyncedSettings(runningBattlePassId, currentLevel, lastSeenPoints, lastSeenLevel, pointsSinceLastSeen, collectedPoints,
                      introduced, isGolden, purchasedGoldenId, collectedBrandReward, claimedPaidRewards,
                      claimedFreeRewards, freeRewardPrefix, paidRewardPrefix, endTimestamp);
}

int BattlePassSetting::GetMaxLevel() const {
    const BattlePass* pass = GetCurrentConfig();
    return pass ? std::max(static_cast<int>(pass->pointsRequired.size()) - 1, 0) : 0;
}

int BattlePassSetting::GetReachedLevel() const {
    return GetCurrentConfig() ? std::min(GetCurrentLevel(), GetMaxLevel()) : GetCurrentLevel();
}

// --- Start and end

// Starts a new pass at its first level. If the player already has a golden ticket, the new pass is golden from the beginning.
void BattlePassSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    const BattlePass& pass = GetOwn(event);
    EventSetting::Activate(event, placement, reason);
    runningBattlePassId.SetValue(pass.numericId);
    // The pass may disappear from the calendar before the player has claimed all rewards. So saves what is still needed then.
    freeRewardPrefix.SetValue(pass.RewardsFreeBundlePrefix);
    paidRewardPrefix.SetValue(pass.RewardsPaidBundlePrefix);
    endTimestamp.SetValue(GetEndTimestamp(pass));

    introduced.SetValue(false);
    currentLevel.SetValue(0);
    collectedPoints.SetValue(0);
    isGolden.SetValue(purchasedGoldenId.GetValue() == pass.numericId || TakeTicket());
    MarkAllAsUnclaimed(static_cast<int>(pass.pointsRequired.size()));
}

void BattlePassSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    if (IsGolden()) KeepPaidTicket();
    EventSetting::Deactivate(event, placement, reason);
}

// Called when a golden city pass ends. Players make a pass golden with a ticket, which they buy. They mustn't lose it if the pass
// ends too early.
void BattlePassSetting::KeepPaidTicket() {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const bool wasClockAhead = BeganInFuture();   // if so, this pass will start again on its real date
    const bool endsTooEarly = !wasClockAhead && Engine::Clock::GetUnixMilliseconds() < endTimestamp.GetValue();
    if (endsTooEarly) {   // for example, the pass was removed from the calendar
        consumables.SetWaitingPassTickets(consumables.GetWaitingPassTickets() + 1);   // makes the next pass golden
    } else {
        // Perhaps the clock is wrong now. Then the pass starts again when the clock is right, and is golden without another ticket.
        consumables.SetPassPaid(endTimestamp.GetValue());
    }
}

// Called when a city pass starts. Players can make a pass golden with a ticket, which they buy, and then get more rewards. Returns
// true if the player has paid for this pass before, or has an unused ticket, which is used up.
bool BattlePassSetting::TakeTicket() {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    // The pass has started before if the device's clock was wrong. It is recognized by its end, because passes can share an ID.
    if (consumables.IsPassPaid(endTimestamp.GetValue())) return true;
    const int waitingTickets = consumables.GetWaitingPassTickets();
    if (waitingTickets <= 0) return false;
    consumables.SetWaitingPassTickets(waitingTickets - 1);
    return true;
}

void BattlePassSetting::MarkAllAsUnclaimed(int levelCount) {
    const std::vector<bool> noneClaimed(levelCount);
    claimedPaidRewards.SetFromList(noneClaimed);
    claimedFreeRewards.SetFromList(noneClaimed);
    collectedBrandReward.SetValue(false);   // the last level has this additional reward for players with a golden ticket
}

// Adds points that the player has won. If they now have enough points for the next level, the caller raises the level.
void BattlePassSetting::AddPoints(int amount) {
    collectedPoints.SetValue(collectedPoints.GetValue() + amount);
    AdditionalData entries;
    entries["eventProgression.battlePass.pointsAdded"] = AnalyticsDataEntry<int>{amount};
    Report("AddedPoints", entries);
}

// Called when the player has bought a golden ticket for this pass. `purchasedId` is the bundle that contained the ticket.
void BattlePassSetting::EnableGoldenPass(const std::string& purchasedId) {
    isGolden.SetValue(true);
    AdditionalData entries;
    entries["eventProgression.battlePass.purchasedId"] = AnalyticsDataEntry<std::string>{purchasedId};
    Report("GoldenTicketPurchased", entries);
}

// --- Rewards

// Finds the bundle by the prefix of its ID and the level. Uses the saved prefixes if the pass is missing from the calendar, so that
// the player still gets its rewards.
std::optional<Bundle> BattlePassSetting::GetBundleAtLevel(int level, bool paid) const {
    if (const BattlePass* pass = GetCurrentConfig()) return GetConfiguration().GetBundleById(pass->GetRewardId(level, paid));
    BattlePass missingPass;
    missingPass.RewardsFreeBundlePrefix = freeRewardPrefix.GetValue();
    missingPass.RewardsPaidBundlePrefix = paidRewardPrefix.GetValue();
    return GetConfiguration().GetBundleById(missingPass.GetRewardId(level, paid));
}

std::optional<Bundle> BattlePassSetting::GetBrandReward() const {
    const BattlePass* pass = GetCurrentConfig();
    return pass ? GetConfiguration().GetBundleById(pass->GetBrandRewardId()) : std::nullopt;
}

std::vector<Bundle> BattlePassSetting::GetAllRewards(bool paid) const {
    std::vector<Bundle> rewards;
    for (int level = 0; level <= GetMaxLevel(); ++level) {
        if (auto bundle = GetBundleAtLevel(level, paid)) rewards.push_back(std::move(*bundle));
    }
    return rewards;
}

// Returns the unclaimed rewards of all levels that the player has reached. Paid rewards are only included if `includePaid` is set.
std::vector<Bundle> BattlePassSetting::GetUncollectedRewards(bool includePaid) const {
    std::vector<Bundle> rewards;
    // These lists are empty if no pass has ever started.
    if (claimedFreeRewards.GetList().empty() || claimedPaidRewards.GetList().empty()) return rewards;
    const auto addReward = [&](int level, bool paid) {
        if (auto bundle = GetBundleAtLevel(level, paid)) rewards.push_back(std::move(*bundle));
    };
    for (int level = 0; level <= GetReachedLevel(); ++level) {
        if (!IsFreeRewardCollected(level)) addReward(level, /*paid=*/false);
        if (includePaid && !IsPaidRewardCollected(level)) addReward(level, /*paid=*/true);
    }
    return rewards;
}

bool BattlePassSetting::IsCollected(const Claims& claims, int level) {
    const std::vector<bool>& list = claims.GetList();
    return level >= 0 && level < static_cast<int>(list.size()) && list[level];
}

void BattlePassSetting::MarkAsClaimed(Claims& claims, int level) {
    std::vector<bool> isClaimed = claims.GetList();
    isClaimed.resize(std::max<std::size_t>(isClaimed.size(), level + 1));   // the pass may have more levels than when it started
    isClaimed[level] = true;
    claims.SetFromList(isClaimed);
}

// Marks a reward as claimed, and reports that. The caller has already granted its goods.
void BattlePassSetting::Collect(Claims& claims, int level, const std::string& reason) {
    MarkAsClaimed(claims, level);
    AdditionalData entries;
    entries["eventProgression.battlePass.collectedLevelReward"] = AnalyticsDataEntry<int>{level};
    Report(reason, entries);
}

void BattlePassSetting::CollectBrandReward() {
    collectedBrandReward.SetValue(true);
    Report("CollectedBrandReward");
}

// --- Analytics

void BattlePassSetting::Report(const std::string& reason, const AdditionalData& entries) {
    if (const BattlePass* pass = GetCurrentConfig()) ReportProgress(*pass, /*placement=*/{}, reason, entries);
}

EventSetting::AdditionalData BattlePassSetting::GetPlayerProgressAdditionalData() const {
    AdditionalData entries;
    entries["currentLevel"] = AnalyticsDataEntry<int>{GetCurrentLevel()};
    return entries;
}

// Returns the player's progress in the pass, which is added to all analytics about it.
EventSetting::AdditionalData BattlePassSetting::GetProgression(const CorvexConfigurable& event) const {
    AdditionalData data;
    data["battlePass.currentLevel"] = GetCurrentLevel();
    data["battlePass.collectedPoints"] = GetCollectedPoints();
    data["battlePass.isGolden"] = IsGolden();
    const std::int64_t end = GetEndTimestamp(event);
    if (end != CorvexConfigurable::never) {
        using Days = std::chrono::duration<double, std::ratio<86400>>;
        const Days sinceEnd = std::chrono::milliseconds(Engine::Clock::GetUnixMilliseconds() - end);
        data["battlePass.daysLeft"] = sinceEnd.count();   // analytics expects a negative number before the end
    }
    const auto* pass = dynamic_cast<const BattlePass*>(&event);
    if (!pass || pass->pointsRequired.empty()) return data;
    data["battlePass.maxPoints"] = pass->pointsRequired.back();
    data["battlePass.maxLevel"] = static_cast<int>(pass->pointsRequired.size());
    return data;
}

}  // namespace Corvex
