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

void BattlePassSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    const BattlePass& pass = GetOwn(event);
    EventSetting::Activate(event, placement, reason);
    runningBattlePassId.SetValue(pass.numericId);
    freeRewardPrefix.SetValue(pass.RewardsFreeBundlePrefix);
    paidRewardPrefix.SetValue(pass.RewardsPaidBundlePrefix);
    endTimestamp.SetValue(GetEndTimestamp(pass, false));
    introduced.SetValue(false);
    currentLevel.SetValue(0);
    collectedPoints.SetValue(0);
    TakeWaitingTicket(pass);
    ResetAllRewards(static_cast<int>(pass.pointsRequired.size()));
}

// A ticket is used up when the pass ends. SetPassPaid() saves which pass it was for, because a pass that ended due to a wrong date
// can start again. In two cases, the player gets the ticket back and can use it for another pass:
// - The pass only started because the device's clock was ahead. This can't return the ticket for the same pass twice.
// - The pass is missing from the calendar, and the player can't claim their remaining paid rewards, because the configuration
//   doesn't have their bundles any more.
void BattlePassSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const BattlePass* pass = GetCurrentConfig();
    const auto returnTicket = [&] { consumables.SetWaitingPassTickets(consumables.GetWaitingPassTickets() + 1); };
    if (IsGolden() && pass) {
        const std::int64_t end = pass->GetTimestamps(GetStartedTimestamp().GetValue()).end;
        // If the pass starts again at its real date, it uses the returned ticket. So it isn't saved as paid.
        const bool startsAgain = BeganInFuture() && end == pass->GetEndTimestamp();
        if (BeganInFuture() && !consumables.IsPassPaid(end)) {
            returnTicket();
            purchasedGoldenId.SetValue(pass->numericId);
        }
        if (!startsAgain) consumables.SetPassPaid(end);
    } else if (IsGolden() && HasLostPaidRewards()) {
        returnTicket();
    } else if (IsGolden() && endTimestamp.IsModified()) {   // the pass is missing from the calendar, but may return
        consumables.SetPassPaid(endTimestamp.GetValue());
    }
    EventSetting::Deactivate(event, placement, reason);
}

// Resumes a pass. A pass that was paid for stays golden. If its ticket was returned to the player, takes the ticket back, unless
// another pass has used it. Also uses a ticket that was bought while no pass was active.
void BattlePassSetting::ResumeRun(const CorvexConfigurable& event) {
    EventSetting::ResumeRun(event);
    UserConsumables& consumables = GetPlayer().GetConsumables();
    if (consumables.IsPassPaid(GetEndTimestamp(event, false))) isGolden.SetValue(true);
    const int waiting = consumables.GetWaitingPassTickets();
    if (waiting > 0 && (!IsGolden() || purchasedGoldenId.IsModified())) {
        consumables.SetWaitingPassTickets(waiting - 1);
        isGolden.SetValue(true);
    }
    purchasedGoldenId.Reset();
}

// Makes a new pass golden if the player already has a ticket, and uses up the ticket. If the player has paid for this pass before,
// no ticket is used up. IsPassPaid() recognizes the pass by its end date, because the next pass has the same ID.
void BattlePassSetting::TakeWaitingTicket(const BattlePass& pass) {
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const bool isPaid = consumables.IsPassPaid(GetEndTimestamp(pass, false));
    const int waiting = consumables.GetWaitingPassTickets();
    if (!isPaid && waiting > 0) consumables.SetWaitingPassTickets(waiting - 1);
    isGolden.SetValue(isPaid || waiting > 0 || purchasedGoldenId.GetValue() == pass.numericId);
    purchasedGoldenId.Reset();
}

void BattlePassSetting::ResetAllRewards(int levelCount) {
    const std::vector<bool> none(levelCount);
    claimedPaidRewards.SetFromList(none);
    claimedFreeRewards.SetFromList(none);
    collectedBrandReward.SetValue(false);
}

void BattlePassSetting::AddPoints(int amount) {
    collectedPoints.SetValue(collectedPoints.GetValue() + amount);
    AdditionalData entries;
    entries["eventProgression.battlePass.pointsAdded"] = AnalyticsDataEntry<int>{amount};
    Report("AddedPoints", entries);
}

void BattlePassSetting::EnableGoldenPass(const std::string& purchasedId) {
    isGolden.SetValue(true);
    AdditionalData entries;
    entries["eventProgression.battlePass.purchasedId"] = AnalyticsDataEntry<std::string>{purchasedId};
    Report("GoldenTicketPurchased", entries);
}

// --- Rewards

bool BattlePassSetting::HasLostPaidRewards() const {
    bool isLeft = false;
    for (int level = 0; level <= GetCurrentLevel(); ++level) {
        if (IsPaidRewardCollected(level)) continue;
        if (GetBundleAtLevel(level, true)) return false;
        isLeft = true;
    }
    return isLeft;
}

std::optional<Bundle> BattlePassSetting::GetBundleAtLevel(int level, bool paid) const {
    if (const BattlePass* pass = GetCurrentConfig()) return GetConfiguration().GetBundleById(pass->GetRewardId(level, paid));
    BattlePass forgotten;
    forgotten.RewardsFreeBundlePrefix = freeRewardPrefix.GetValue();
    forgotten.RewardsPaidBundlePrefix = paidRewardPrefix.GetValue();
    return GetConfiguration().GetBundleById(forgotten.GetRewardId(level, paid));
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

std::vector<Bundle> BattlePassSetting::GetUncollectedRewards(bool paid) const {
    std::vector<Bundle> rewards;
    // These lists are empty if no pass has ever started.
    if (claimedFreeRewards.GetList().empty() || claimedPaidRewards.GetList().empty()) return rewards;
    const auto add = [&](int level, bool isPaid) {
        if (auto bundle = GetBundleAtLevel(level, isPaid)) rewards.push_back(std::move(*bundle));
    };
    for (int level = 0; level <= GetReachedLevel(); ++level) {
        if (!IsFreeRewardCollected(level)) add(level, false);
        if (paid && !IsPaidRewardCollected(level)) add(level, true);
    }
    return rewards;
}

// Returns the rewards that the player hasn't claimed when the pass ends, and marks them as claimed. Otherwise the player could
// claim them again if the pass resumes because the device's date was wrong.
std::vector<Bundle> BattlePassSetting::TakeUncollectedRewards() {
    std::vector<Bundle> rewards = GetUncollectedRewards(IsGolden());
    for (int level = 0; level <= GetReachedLevel() && !rewards.empty(); ++level) {
        if (GetBundleAtLevel(level, false)) Mark(claimedFreeRewards, level);
        if (IsGolden() && GetBundleAtLevel(level, true)) Mark(claimedPaidRewards, level);
    }
    return rewards;
}

bool BattlePassSetting::IsCollected(const Claims& claims, int level) {
    const std::vector<bool>& list = claims.GetList();
    return level >= 0 && level < static_cast<int>(list.size()) && list[level];
}

void BattlePassSetting::Mark(Claims& claims, int level) {
    std::vector<bool> list = claims.GetList();
    list.resize(std::max<std::size_t>(list.size(), level + 1));
    list[level] = true;
    claims.SetFromList(list);
}

void BattlePassSetting::Collect(Claims& claims, int level, const std::string& reason) {
    Mark(claims, level);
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

EventSetting::AdditionalData BattlePassSetting::GetProgression(const CorvexConfigurable& event) const {
    AdditionalData data;
    data["battlePass.currentLevel"] = GetCurrentLevel();
    data["battlePass.collectedPoints"] = GetCollectedPoints();
    data["battlePass.isGolden"] = IsGolden();
    const std::int64_t end = GetEndTimestamp(event, false);
    const std::chrono::duration<double, std::ratio<86400>> sinceEnd =
        std::chrono::milliseconds(Engine::Clock::GetUnixMilliseconds() - end);
    // Analytics expects a negative number before the end.
    if (end != CorvexConfigurable::never) data["battlePass.daysLeft"] = sinceEnd.count();
    const auto* pass = dynamic_cast<const BattlePass*>(&event);
    if (!pass || pass->pointsRequired.empty()) return data;
    data["battlePass.maxPoints"] = pass->pointsRequired.back();
    data["battlePass.maxLevel"] = static_cast<int>(pass->pointsRequired.size());
    return data;
}

}  // namespace Corvex
