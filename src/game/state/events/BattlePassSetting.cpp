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
                      introduced, isGolden, idOfPassWithReturnedTicket, collectedBrandReward, claimedPaidRewards,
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
    MakeGoldenIfPaid(pass);
    MarkAllAsUnclaimed(static_cast<int>(pass.pointsRequired.size()));
}

// Ends the pass, either because it is over, or because a wrong date or a change of the calendar has interrupted it.
void BattlePassSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    if (IsGolden()) SettleUsedTicket();
    EventSetting::Deactivate(event, placement, reason);
}

// Called when a golden city pass ends. Players make a pass golden with a ticket, which they buy, and then get more rewards. But the
// pass may have ended too early, for example because the device's clock was wrong. So this function makes sure that the player
// doesn't have to pay again if the same pass goes on later.
void BattlePassSetting::SettleUsedTicket() {
    const BattlePass* pass = GetCurrentConfig();
    const bool wasRemovedFromCalendar = !pass;
    if (wasRemovedFromCalendar) return SettleTicketOfRemovedPass();
    if (BeganInFuture()) return SettleTicketOfEarlyPass(*pass);   // the device's clock has gone back since the pass began
    // Saves that this pass is paid for. It is recognized by its end date, because later passes can have the same ID.
    const std::int64_t endOfPass = pass->GetTimestamps(GetStartedTimestamp().GetValue()).end;
    GetPlayer().GetConsumables().SetPassPaid(endOfPass);
}

// Called when a golden pass was removed from the calendar. If its paid rewards are gone, too, the player gets their ticket back.
// Otherwise the pass is golden without another ticket if it returns to the calendar.
void BattlePassSetting::SettleTicketOfRemovedPass() {
    if (HasLostPaidRewards()) return ReturnTicket();
    if (endTimestamp.IsModified()) GetPlayer().GetConsumables().SetPassPaid(endTimestamp.GetValue());
}

// Called when a golden city pass ends because the device's clock has gone back. For example, the player has used a ticket for the
// April pass, and now it is March. The game can't know which date is right. So it makes both passes golden: the player gets the
// ticket back, which they need for the March pass, and the April pass is saved as paid.
void BattlePassSetting::SettleTicketOfEarlyPass(const BattlePass& pass) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const std::int64_t endOfPass = pass.GetTimestamps(GetStartedTimestamp().GetValue()).end;   // passes are recognized by their end
    const bool hasUsedTicket = !consumables.IsPassPaid(endOfPass);   // a pass that is saved as paid becomes golden without a ticket
    if (!hasUsedTicket) return;
    ReturnTicket();
    idOfPassWithReturnedTicket.SetValue(pass.numericId);   // if this pass resumes, it takes the ticket again
    const bool isSamePassNext = endOfPass == pass.GetEndTimestamp();   // if so, it starts again with the returned ticket
    if (!isSamePassNext) consumables.SetPassPaid(endOfPass);
}

void BattlePassSetting::ReturnTicket() {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.SetWaitingPassTickets(consumables.GetWaitingPassTickets() + 1);
}

// A golden ticket gives the player more rewards in one city pass. Players can buy tickets before they need them. Uses up one of
// these tickets. Returns false if there is none.
bool BattlePassSetting::TakeWaitingTicket() {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const int waitingTickets = consumables.GetWaitingPassTickets();
    if (waitingTickets <= 0) return false;
    consumables.SetWaitingPassTickets(waitingTickets - 1);
    return true;
}

// Returns true if the player has paid for this pass before it ended by mistake.
bool BattlePassSetting::WasPaidBefore(const CorvexConfigurable& pass) const {
    return GetPlayer().GetConsumables().IsPassPaid(GetEndTimestamp(pass));   // passes can share an ID, but not their end
}

// Continues a city pass that has ended too early, because the device's clock was wrong. Players can make a pass golden with a
// ticket, and then get more rewards. If they got the ticket back when the pass ended, this function takes it again.
void BattlePassSetting::ResumeRun(const CorvexConfigurable& event) {
    EventSetting::ResumeRun(event);   // restores the values that the pass had when it ended, for example `isGolden`
    if (WasPaidBefore(event)) isGolden.SetValue(true);
    const bool wasTicketReturned = idOfPassWithReturnedTicket.IsModified();
    const bool needsTicket = !IsGolden() || wasTicketReturned;   // an unused ticket also makes a normal pass golden
    // If the player has used the returned ticket for another pass, this pass nevertheless stays golden.
    if (needsTicket && TakeWaitingTicket()) isGolden.SetValue(true);
    idOfPassWithReturnedTicket.Reset();
}

// Called when a city pass starts. Players can make a pass golden with a ticket, which they buy, and then get more rewards. If the
// player has an unused ticket, this function uses it up. But if the same pass has started before, because the device's clock was
// wrong, they don't pay for it again.
void BattlePassSetting::MakeGoldenIfPaid(const BattlePass& pass) {
    const bool isPaid = WasPaidBefore(pass) || TakeWaitingTicket();   // only takes a ticket if the pass isn't paid yet
    // The end of a pass resets this ID. So it is only set if the player's state has come from the backend with it.
    const bool isPaidInBackend = idOfPassWithReturnedTicket.GetValue() == pass.numericId;
    isGolden.SetValue(isPaid || isPaidInBackend);
    idOfPassWithReturnedTicket.Reset();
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

// Called when a city pass was removed from the configuration. The player has paid to get more rewards from it. Returns true if some
// of these rewards are still unclaimed, but all of them were removed, too, so that the player can't get them any more.
bool BattlePassSetting::HasLostPaidRewards() const {
    bool hasUnclaimedRewards = false;
    for (int level = 0; level <= GetReachedLevel(); ++level) {
        if (IsPaidRewardCollected(level)) continue;
        const bool canStillBeClaimed = GetBundleAtLevel(level, /*paid=*/true).has_value();
        if (canStillBeClaimed) return false;
        hasUnclaimedRewards = true;
    }
    return hasUnclaimedRewards;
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
