#include "game/state/events/BattlePassSetting.h"

#include <algorithm>

#include "game/config/GameConfigBehaviour.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataEntry;

BattlePassSetting::BattlePassSetting(UserProgress& progress)
    : EventSettingOf(progress, "battlePass") {
    AddSyncedSettings(runningBattlePassId, currentLevel, lastSeenPoints, lastSeenLevel, lastAddedPoints, collectedPoints,
                      introduced, isGolden, purchasedGoldenId, collectedBrandReward, claimedPaidRewards, claimedFreeRewards,
                      freeRewardPrefix, paidRewardPrefix, endTimestamp);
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
    freeRewardPrefix.SetValue(pass.RewardsFreeBundlePrefix);
    paidRewardPrefix.SetValue(pass.RewardsPaidBundlePrefix);
    endTimestamp.SetValue(GetEndTimestamp(pass));
    introduced.SetValue(false);
    currentLevel.SetValue(0);
    collectedPoints.SetValue(0);
    UseWaitingTicket(pass);
    MarkAllAsUnclaimed(static_cast<int>(pass.pointsRequired.size()));
}

// Ends the pass. If it is golden, the player has used a golden ticket for it. They get the ticket back if the pass only started
// because the device's clock was ahead, or if it was removed together with all paid rewards that are left. Otherwise, SetPassPaid()
// saves that the player has paid for this pass, because a pass that ended due to a wrong date can start again.
void BattlePassSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const BattlePass* pass = GetCurrentConfig();   // null if the pass is missing from the calendar
    const auto returnTicket = [&] { consumables.SetWaitingPassTickets(consumables.GetWaitingPassTickets() + 1); };
    if (IsGolden() && pass) {
        const std::int64_t end = pass->GetTimestamps(GetStartedTimestamp().GetValue()).end;
        const bool wasPaidBefore = consumables.IsPassPaid(end);   // then this run of the pass hasn't used a ticket
        if (BeganInFuture() && !wasPaidBefore) {
            returnTicket();
            purchasedGoldenId.SetValue(pass->numericId);
        }
        // The same pass will start again at its real date, and use the returned ticket then. So it isn't saved as paid.
        const bool willStartAgain = BeganInFuture() && end == pass->GetEndTimestamp();
        if (!willStartAgain) consumables.SetPassPaid(end);
    } else if (IsGolden() && HasLostPaidRewards()) {   // the pass was removed together with its rewards
        returnTicket();
    } else if (IsGolden() && endTimestamp.IsModified()) {   // the pass is missing from the calendar, but may return
        consumables.SetPassPaid(endTimestamp.GetValue());
    }
    EventSetting::Deactivate(event, placement, reason);
}

// Restores a pass that ended too early because the device's date was wrong. If it was golden, it is golden again, and uses up the
// ticket that Deactivate() may have returned to the player. If it wasn't golden, a ticket that the player has bought in the
// meantime makes it golden.
void BattlePassSetting::ResumeRun(const CorvexConfigurable& event) {
    EventSetting::ResumeRun(event);
    UserConsumables& consumables = GetPlayer().GetConsumables();
    if (consumables.IsPassPaid(GetEndTimestamp(event))) isGolden.SetValue(true);
    const int waitingTickets = consumables.GetWaitingPassTickets();
    const bool wasTicketReturned = purchasedGoldenId.IsModified();   // set by Deactivate()
    const bool needsTicket = !IsGolden() || wasTicketReturned;
    if (needsTicket && waitingTickets > 0) {
        consumables.SetWaitingPassTickets(waitingTickets - 1);
        isGolden.SetValue(true);
    }
    purchasedGoldenId.Reset();
}

// Makes a new pass golden if the player already has a ticket, and uses up the ticket. If the player has paid for this pass before,
// no ticket is used up. IsPassPaid() recognizes the pass by its end date, because the next pass has the same ID.
void BattlePassSetting::UseWaitingTicket(const BattlePass& pass) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const bool isPaid = consumables.IsPassPaid(GetEndTimestamp(pass));
    const int waitingTickets = consumables.GetWaitingPassTickets();
    if (!isPaid && waitingTickets > 0) consumables.SetWaitingPassTickets(waitingTickets - 1);
    // Deactivate() saves this ID when it returns a ticket. So there usually is a waiting ticket, too.
    const bool wasTicketReturned = purchasedGoldenId.GetValue() == pass.numericId;
    isGolden.SetValue(isPaid || waitingTickets > 0 || wasTicketReturned);
    purchasedGoldenId.Reset();
}

void BattlePassSetting::MarkAllAsUnclaimed(int levelCount) {
    const std::vector<bool> noneClaimed(levelCount);
    claimedPaidRewards.SetFromList(noneClaimed);
    claimedFreeRewards.SetFromList(noneClaimed);
    collectedBrandReward.SetValue(false);
}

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

// Returns true if the player hasn't claimed all paid rewards of the levels that they have reached, but can't claim any of the rest,
// because the configuration no longer has their bundles.
bool BattlePassSetting::HasLostPaidRewards() const {
    bool hasUnclaimed = false;
    for (int level = 0; level <= GetReachedLevel(); ++level) {
        if (IsPaidRewardCollected(level)) continue;
        if (GetBundleAtLevel(level, /*paid=*/true)) return false;   // the player can still claim this one
        hasUnclaimed = true;
    }
    return hasUnclaimed;
}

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

// Returns the rewards that the player hasn't claimed when the pass ends, and marks them as claimed. Otherwise the player could
// claim them again if the pass resumes because the device's date was wrong.
std::vector<Bundle> BattlePassSetting::TakeUncollectedRewards() {
    std::vector<Bundle> rewards = GetUncollectedRewards(/*includePaid=*/IsGolden());
    if (rewards.empty()) return rewards;
    for (int level = 0; level <= GetReachedLevel(); ++level) {
        if (GetBundleAtLevel(level, /*paid=*/false)) MarkAsClaimed(claimedFreeRewards, level);
        if (IsGolden() && GetBundleAtLevel(level, /*paid=*/true)) MarkAsClaimed(claimedPaidRewards, level);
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
    if (const BattlePass* pass = GetCurrentConfig()) UpdateEventState(*pass, {}, reason, entries);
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
