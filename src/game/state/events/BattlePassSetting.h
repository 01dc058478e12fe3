#pragma once

#include <optional>
#include <string>
#include <vector>

#include "game/config/records/Bundle.h"
#include "game/foundation/settings/SettingsGenericList.h"
#include "game/state/liveops/EventSetting.h"

namespace Corvex {

// The player's progress in the monthly city pass, and the rewards that they have claimed. The lists of claimed rewards
// can be longer or shorter than the pass, because the configuration may change. Levels that are missing in a list aren't
// claimed yet.
class BattlePassSetting : public EventSettingOf<BattlePass> {
public:
    explicit BattlePassSetting(UserProgress& progress);

    int GetMaxLevel() const;                       // the last level of the pass
    int GetReachedLevel() const;                   // negative if no level was reached

    // The player collects points for the city pass. With enough points, they reach the next level, and get its reward. A page shows
    // this. Its animation begins with the progress that the player has seen there the last time, so that is saved, too.
    PROPERTY(int, CurrentLevel, currentLevel)                 // counted from 0; negative if no pass has ever started
    PROPERTY(int, CollectedPoints, collectedPoints)           // towards the next level, and not in total
    PROPERTY(int, LastSeenPoints, lastSeenPoints)             // CollectedPoints when the player last saw the page
    PROPERTY(int, LastSeenLevel, lastSeenLevel)               // CurrentLevel at that time; negative if nothing was shown yet
    PROPERTY(int, PointsSinceLastSeen, pointsSinceLastSeen)   // all new points since that time, in all levels
    PROPERTY(bool, Introduced, introduced)                    // true if the player has closed the introduction
    bool IsGolden() const { return isGolden.GetValue(); }     // the player has bought a ticket, and also gets the paid rewards

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void AddPoints(int amount);                              // doesn't raise the level
    void EnableGoldenPass(const std::string& purchasedId);   // analytics get the ID of the bundle with the ticket

    // Rewards. They are kept if the pass disappears from the calendar. A level without a bundle has no reward.
    std::optional<Bundle> GetBundleAtLevel(int level, bool paid) const;
    std::optional<Bundle> GetBrandReward() const;                        // for players who reach the last level with a ticket
    std::vector<Bundle> GetAllRewards(bool paid) const;                  // either all paid rewards, or all free ones
    std::vector<Bundle> GetUncollectedRewards(bool includePaid) const;   // for reached levels, not including the brand reward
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
    static void MarkAsClaimed(Claims& claims, int level);
    void Collect(Claims& claims, int level, const std::string& reason);
    void MarkAllAsUnclaimed(int levelCount);
    void KeepPaidTicket();
    bool TakeTicket();
    void Report(const std::string& reason, const AdditionalData& entries = {});

    Setting<int> runningBattlePassId{"runningBattlePassId", -1};   // older versions of the game read this
    Setting<int> currentLevel{"currentStage", -1};
    Setting<int> lastSeenPoints{"lastSeenPoints", -1};
    Setting<int> lastSeenLevel{"lastSeenLevel", -1};
    Setting<int> pointsSinceLastSeen{"lastPointsAdded", -1};
    Setting<int> collectedPoints{"collectedPoints", -1};
    Setting<bool> introduced{"introduced", true};     // the default is for passes that started before this setting existed
    Setting<bool> isGolden{"isGolden", false};
    Setting<int> purchasedGoldenId{"purchasedGoldenId", -1};   // numericId of a pass that the backend has made golden
    Setting<bool> collectedBrandReward{"collectedBrandReward", false};
    Claims claimedPaidRewards{"claimedPaidRewards"}, claimedFreeRewards{"claimedFreeRewards"};
    Setting<std::string> freeRewardPrefix{"freeRewardPrefix", ""};   // saved, because the pass may disappear from the calendar
    Setting<std::string> paidRewardPrefix{"paidRewardPrefix", ""};
    Setting<std::int64_t> endTimestamp{"endTimestamp", 0};
};

}  // namespace Corvex
