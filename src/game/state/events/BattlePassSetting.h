#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/foundation/settings/SettingsGenericList.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// How far the player is in the month's city pass, and what he has taken there. The lists of what was taken may be longer or
// shorter than the pass, which changes with the configuration: what they don't know hasn't been taken.
class BattlePassSetting : public EventSettingOf<BattlePass> {
public:
    explicit BattlePassSetting(UserProgress& progress);

    int GetMaxLevel() const;                       // the last one that the pass has
    int GetReachedLevel() const;                   // below 0: none

    PROPERTY(int, RunningBattlePassId, runningBattlePassId)
    PROPERTY(int, CurrentLevel, currentLevel)
    PROPERTY(int, CollectedPoints, collectedPoints)   // within the level
    PROPERTY(int, LastSeenPoints, lastSeenPoints)     // as its page showed them last
    PROPERTY(int, LastSeenLevel, lastSeenLevel)       // below 0: never
    PROPERTY(int, LastAddedPoints, lastAddedPoints)   // that the page has still to show
    PROPERTY(bool, Introduced, introduced)            // the player has closed its introduction
    bool IsGolden() const { return isGolden.GetValue(); }

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void GoOn(const CorvexConfigurable& event) override;
    void AddPoints(int amount);
    void EnableGoldenPass(const std::string& purchasedId);

    // Rewards, which outlive the pass's record. A level without its bundle has none.
    std::optional<Bundle> GetBundleAtLevel(int level, bool paid) const;
    std::optional<Bundle> GetBrandReward() const;   // one more, for those who reach the last level with the ticket
    std::vector<Bundle> GetAllRewards(bool paid) const;
    std::vector<Bundle> GetUncollectedRewards(bool paid) const;   // that were reached, without the brand reward
    std::vector<Bundle> TakeUncollectedRewards();
    bool IsFreeRewardCollected(int level) const { return IsCollected(claimedFreeRewards, level); }
    bool IsPaidRewardCollected(int level) const { return IsCollected(claimedPaidRewards, level); }
    bool HasCollectedBrandReward() const { return collectedBrandReward.GetValue(); }
    void CollectFreeRewardAt(int level) { Collect(claimedFreeRewards, level, "CollectedFreeReward"); }
    void CollectPaidRewardAt(int level) { Collect(claimedPaidRewards, level, "CollectedPaidReward"); }
    void CollectBrandReward();

    AdditionalData GetPlayerProgressAdditionalData() const override;
    AdditionalData GetProgression(const CorvexConfigurable& event) const override;

private:
    using Claims = SettingsGenericList<bool>;

    static bool IsCollected(const Claims& claims, int level);
    static void Mark(Claims& claims, int level);
    void Collect(Claims& claims, int level, const std::string& reason);
    void ResetAllRewards(int levelCount);
    bool HasLostPaidRewards() const;                // that were reached, and have gone with the pass's record
    void TakeWaitingTicket(const BattlePass& pass);
    void Report(const std::string& reason, const AdditionalData& entries = {});

    Setting<int> runningBattlePassId{"runningBattlePassId", -1};
    Setting<int> currentLevel{"currentStage", -1};
    Setting<int> lastSeenPoints{"lastSeenPoints", -1};
    Setting<int> lastSeenLevel{"lastSeenLevel", -1};
    Setting<int> lastAddedPoints{"lastPointsAdded", -1};
    Setting<int> collectedPoints{"collectedPoints", -1};
    Setting<bool> introduced{"introduced", true};     // those that began before this was kept
    Setting<bool> isGolden{"isGolden", false};
    Setting<int> purchasedGoldenId{"purchasedGoldenId", -1};   // the pass for which a ticket has waited
    Setting<bool> collectedBrandReward{"collectedBrandReward", false};
    Claims claimedPaidRewards{"claimedPaidRewards"}, claimedFreeRewards{"claimedFreeRewards"};
    Setting<std::string> freeRewardPrefix{"freeRewardPrefix", ""};   // of the pass, should the calendar forget it
    Setting<std::string> paidRewardPrefix{"paidRewardPrefix", ""};
    Setting<std::int64_t> endTimestamp{"endTimestamp", 0};
};

}  // namespace Corvex
