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

// Called when a golden pass ends, for which the player has paid with a ticket. It may have ended by mistake, because of a wrong
// date or a change of the calendar. So the player must not lose what they have paid for.
void BattlePassSetting::SettleUsedTicket() {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const BattlePass* pass = GetCurrentConfig();
    if (!pass) {
        SettleTicketOfRemovedPass();
    } else if (BeganInFuture()) {
        SettleTicketOfEarlyPass(*pass);
    } else {
        // Saves the end of this pass, which no other pass has. If the pass starts again, it is golden without another ticket.
        consumables.SetPassPaid(pass->GetTimestamps(GetStartedTimestamp().GetValue()).end);
    }
}

// Called when a golden pass was removed from the calendar. If its paid rewards are gone, too, the player gets their ticket back.
// Otherwise the pass is golden without another ticket if it returns to the calendar.
void BattlePassSetting::SettleTicketOfRemovedPass() {
    if (HasLostPaidRewards()) return ReturnTicket();
    if (endTimestamp.IsModified()) GetPlayer().GetConsumables().SetPassPaid(endTimestamp.GetValue());
}

// Called when a golden pass ends because the device's clock has gone back. For example, the player used a ticket for the April
// pass, and now it is March. The game can't know which date was wrong. So the player gets the ticket back for the March pass, and
// the April pass is golden again when it comes.
void BattlePassSetting::SettleTicketOfEarlyPass(const BattlePass& pass) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const std::int64_t end = pass.GetTimestamps(GetStartedTimestamp().GetValue()).end;
    const bool hasUsedTicket = !consumables.IsPassPaid(end);   // false if the pass was golden because it had been paid before
    if (hasUsedTicket) {
        ReturnTicket();
        idOfPassWithReturnedTicket.SetValue(pass.numericId);
    }
    // Saves that the April pass is paid for, unless this was saved before. It isn't necessary if the same pass starts again now,
    // because that uses the returned ticket.
    const bool isSamePassDue = end == pass.GetEndTimestamp();
    if (!isSamePassDue) consumables.SetPassPaid(end);
}

void BattlePassSetting::ReturnTicket() {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.SetWaitingPassTickets(consumables.GetWaitingPassTickets() + 1);
}

// Takes one of the golden tickets that the player hasn't used yet. Returns false if they have none.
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

// Restores a pass that ended too early because the device's clock was wrong. If the pass was golden, it is golden again. The player
// may have got the ticket for it back. In that case, takes the ticket again.
void BattlePassSetting::ResumeRun(const CorvexConfigurable& event) {
    EventSetting::ResumeRun(event);   // also restores `isGolden` and `idOfPassWithReturnedTicket`
    if (WasPaidBefore(event)) isGolden.SetValue(true);
    // A golden pass only takes a ticket if its own ticket was returned.
    const bool takesTicket = !IsGolden() || idOfPassWithReturnedTicket.IsModified();
    if (takesTicket && TakeWaitingTicket()) isGolden.SetValue(true);
    idOfPassWithReturnedTicket.Reset();
}

// Called when a new pass starts. A golden pass has more rewards. Players buy a ticket for it, which is used up when the pass
// becomes golden. Makes the new pass golden if it was paid for before, or if the player has an unused ticket.
void BattlePassSetting::MakeGoldenIfPaid(const BattlePass& pass) {
    const bool isPaid = WasPaidBefore(pass) || TakeWaitingTicket();
    // If a golden pass ends too early because the device's clock was wrong, the player gets the ticket back. When the same pass
    // starts again, it is golden in any case, even if the player no longer has that ticket.
    const bool wasTicketReturned = idOfPassWithReturnedTicket.GetValue() == pass.numericId;
    isGolden.SetValue(isPaid || wasTicketReturned);
    idOfPassWithReturnedTicket.Reset();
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

// Returns true if the player has unclaimed paid rewards, but can't claim any of them, because the configuration no longer has their
// bundles.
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
