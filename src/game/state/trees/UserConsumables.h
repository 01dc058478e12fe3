#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "game/foundation/commands/PendingAmount.h"
#include "game/foundation/settings/SettingTimestamp.h"
#include "game/foundation/settings/SettingsGenericList.h"
#include "game/words/GoodType.h"

namespace Corvex {

class UserProgress;
enum class LeaveLevelType;
struct Bundle;
struct GoodKind;

namespace AnalyticsDataDispatching {
enum class ItemReceivedReason;
struct AnalyticsItemReceivedData;
}

namespace Zuzivaz {
enum class BoostTypes : std::int32_t;
enum class SpecialType : std::int32_t;
}

// The goods that the player has. Everything that the game grants or takes goes through UpdateVirtualGoods(), except the
// life that a lost level costs, and counts that come from the backend. UpdateVirtualGoods() applies limits, reports to analytics,
// and can also grant things that aren't counted, such as pictures.
class UserConsumables : public Setting<> {
public:
    using Goods = std::map<GoodType, int>;
    using AnalyticsItemReceivedData = AnalyticsDataDispatching::AnalyticsItemReceivedData;

    explicit UserConsumables(UserProgress& progress);

    UserProgress& GetProgress() const { return progress; }

    enum class VirtualGoodsAction { Debit = -1, Credit = 1 };
    using ItemRecord = std::shared_ptr<AnalyticsItemReceivedData>;

    // Takes the debits, and grants the contents of the bundle. Amounts are never negative. Players who already have the maximum
    // number of a booster get no more, unless `ignoreLimits` is set.
    //
    // `trackingData` has the reason for analytics. The returned record also has all changes. If `reportNow` is false, the record
    // isn't reported, and the caller has to do that.
    ItemRecord UpdateVirtualGoods(AnalyticsItemReceivedData trackingData, Bundle* bundle, const Goods& debits = {},
                                  bool ignoreLimits = false, bool reportNow = true);
    ItemRecord UpdateVirtualGoods(AnalyticsItemReceivedData trackingData, const Goods& goods,
                                  const std::set<ImmediateGoodType>& immediateGoods = {}, const Goods& debits = {},
                                  bool reportNow = true);
    // Grants a bundle that is shown later, in a box or a popup. The counters show its goods when these arrive there, or at the latest
    // when a level starts.
    void GrantUnseen(AnalyticsItemReceivedData trackingData, Bundle& bundle, const Goods& debits = {});
    // Keeps the bundle's goods off the counters until Bundle::MarkAsSeen() is called. Does nothing after GrantUnseen().
    void HideUntilSeen(Bundle& bundle);
    // Takes the boosters that the player has chosen for a level. If the level doesn't start, ReturnBoostersFromLevel() gives them
    // back. The next start of the game also calls it, because the game may end before the level has started.
    void TakeBoostersIntoLevel(const Goods& boosters);
    void ReturnBoostersFromLevel();
    void RemoveStorm();
    // Applies counts from the backend. `countsWhenSent` are the counts that were sent to the backend. Later changes are kept.
    void SyncProtectedGoods(const Goods& protectedGoods, const Goods& countsWhenSent = {});
    Goods GetCounts();

    // Counts. GetGoodSetting() returns null for goods that aren't counted.
    int GetGold() const { return GetCount(GoodType::Gold); }
    void SetGold(int amount) { counts.at(GoodType::Gold).SetValue(amount); }
    int GetShell() const { return GetCount(GoodType::Shell); }
    void SetShell(int amount) { counts.at(GoodType::Shell).SetValue(amount); }
    int GetPiggyBankGold() const { return GetCount(GoodType::PiggyGold); }
    void SetPiggyBankGold(int amount);
    PROPERTY(int, WaitingPassTickets, waitingPassTickets)   // already bought, but kept for the next pass
    bool IsPassPaid(std::int64_t end) const;                // `end` is the end of the pass in Unix milliseconds
    void SetPassPaid(std::int64_t end);
    PROPERTY(int, UnspunGoldenSpins, unspunGoldenSpins)     // already bought, but not used yet
    Setting<int>* GetGoodSetting(GoodType type);
    static std::optional<GoodType> GetPowerUpGoodType(Zuzivaz::SpecialType type);
    static std::optional<GoodType> GetBoostGoodType(Zuzivaz::BoostTypes type);
    int GetPowerUpAmount(Zuzivaz::SpecialType type);
    int GetBoostAmount(Zuzivaz::BoostTypes type);
    int GetTotalPowerUpCount() const;
    int GetTotalBoostCount() const;                         // without storms
    bool IsStormBoosterActive() const { return GetCount(GoodType::BoostStorm) > 0; }
    bool GetTempStormToRemove() const { return tempStormToRemove.GetValue(); }
    void SetTempStormToRemove(bool remove);

    // Goods that last for a limited time, and cooldowns. The remaining time is in seconds.
    static bool IsUnlimitedTimeType(GoodType type);
    double GetUnlimitedTimeLeft(GoodType type) const { return times.at(type).GetSecondsLeft(maxUnlimitedTime); }
    double GetUnlimitedBoostHighlightLeft() const { return GetUnlimitedTimeLeft(GoodType::UnlimitedBoostHighlight); }
    double GetUnlimitedBoostScoreTimeLeft() const { return GetUnlimitedTimeLeft(GoodType::UnlimitedBoostScore); }
    double GetUnlimitedBoostBombTimeLeft() const { return GetUnlimitedTimeLeft(GoodType::UnlimitedBoostBomb); }
    double GetUnlimitedBoostBunnyTimeLeft() const { return GetUnlimitedTimeLeft(GoodType::UnlimitedBoostBunny); }
    double GetFreeGiftCooldownLeft(Deadline::Seconds maxDuration) const { return nextFreeGiftAt.GetSecondsLeft(maxDuration); }
    void SetFreeGiftCooldownSeconds(double seconds) { nextFreeGiftAt.SetSecondsLeft(seconds); }
    double GetFreeHeartCooldownLeft(Deadline::Seconds maxDuration) const { return nextFreeHeartAt.GetSecondsLeft(maxDuration); }
    void SetFreeHeartCooldownSeconds(double seconds) { nextFreeHeartAt.SetSecondsLeft(seconds); }

    // Lives, which are called hearts in the code. A level puts one life at stake when it starts. This is saved, so
    // players who close the game during a level lose the life at the next start.
    int GetMaxHearts() const;
    int GetHearts() const { return std::min(hearts.GetValue(), GetMaxHearts()); }
    void SetHearts(int count);
    bool HasMaxHearts() const { return GetHearts() == GetMaxHearts(); }
    bool HasFirstAdditionalHeart() const { return hasFirstAdditionalHeart.GetValue(); }
    void SetHasFirstAdditionalHeart(bool has) { hasFirstAdditionalHeart.SetValue(has); }
    void RefillHearts();
    void UpdateHearts();                                    // called in each frame; restores lives one by one
    double GetHeartRespawnSeconds() const;
    Engine::UtcTime GetLastHeartAt() const { return lastHeartAt.GetDate(); }
    void SetLastHeartAt(Engine::UtcTime date) { lastHeartAt.SetDate(date); }
    double GetNextHeartInSeconds() const { return GetHeartRespawnSeconds() - lastHeartAt.GetSecondsSince(); }
    Engine::UtcTime CalcMaxHeartDate() const;               // when all lives will be restored
    double GetUnlimitedHeartsSecondsLeft() const { return GetUnlimitedTimeLeft(GoodType::UnlimitedHeart); }
    bool GetUnlimitedHeartsActive() const { return GetUnlimitedHeartsSecondsLeft() > 0; }

    void HandleLevelStart(bool hasUnlimitedHearts);
    void HandleLevelQuit(LeaveLevelType leaveType);
    bool GetTempHeartToRemove() const { return tempHeartToRemove.GetValue(); }   // true if a life is at stake
    void SetTempHeartToRemove(bool remove);
    bool ShouldApplyHeartLoss() const { return GetTempHeartToRemove() && isHeartFromLastSession; }
    void SettleHeartLoss();                                 // call this when the life was taken

    // Goods that the player already has, but that the counters don't show yet.
    [[nodiscard]] CommandLibrary::Token HideFromCounters(GoodType good, int amount) { return goodsOnHold[good].Hold(amount); }
    // Like HideFromCounters(), but without a token. These functions and the event are unused.
    void HoldRewardGoods(const Goods& goods);
    void HoldRewardGoods(GoodType good, int amount) { HoldRewardGoods({{good, amount}}); }
    void ReleaseRewardGoods(const Goods& goods, bool mayBeNegative = false);
    void ReleaseRewardGoods(GoodType good, int amount) { ReleaseRewardGoods({{good, amount}}); }
    Engine::Event<> onHoldGoodsChanged;

    int GetHiddenAmount(GoodType good) const;

    Engine::Event<Setting<>&>& HeartsChanged() { return hearts.changed; }
    Engine::Event<Setting<>&>& HasFirstAdditionalHeartChanged() { return hasFirstAdditionalHeart.changed; }
    Engine::Event<Setting<>&>& GoldChanged() { return counts.at(GoodType::Gold).changed; }
    Engine::Event<Setting<>&>& PiggyBankGoldChanged() { return counts.at(GoodType::PiggyGold).changed; }
    Engine::Event<Setting<>&>& ShellAmountChanged() { return counts.at(GoodType::Shell).changed; }
    Engine::Event<Setting<>&>& BoostBombChanged() { return counts.at(GoodType::BoostBombs).changed; }
    Engine::Event<Setting<>&>& BunnyBoostChanged() { return counts.at(GoodType::BoostBunny).changed; }
    Engine::Event<Setting<>&>& BoostScoreChanged() { return counts.at(GoodType::BoostScore).changed; }
    Engine::Event<Setting<>&>& BoostHighlightChanged() { return counts.at(GoodType::BoostHighlight).changed; }
    Engine::Event<Setting<>&> boostChanged;     // raised when the number of any booster except the storm changes
    Engine::Event<Setting<>&> powerUpChanged;   // raised when the number of any power-up changes

    // Free boosters before a level, for watching an advertisement
    bool boosterFlashlightAdWatched = false, boosterBombAdWatched = false;
    bool boosterDogAdWatched = false, boosterComboAdWatched = false;
    int preLevelBoosterSelectedForAd = -1;   // unused

private:
    // Does the work of a single call of UpdateVirtualGoods().
    class Update;

    static constexpr std::chrono::days maxUnlimitedTime{30};   // unlimited lives and boosters never last longer than this

    int GetCount(GoodType type) const { return counts.at(type).GetValue(); }
    void AddSettingOf(const GoodKind& kind);
    void TakeHeartOfUnfinishedLevel();
    void RestoreHearts();
    void AddDogChallenge(AnalyticsItemReceivedData& record) const;
    int IncreaseGoodOnHoldBy(GoodType good, int change, bool mayBeNegative);
    void AddHearts(AnalyticsDataDispatching::ItemReceivedReason reason, int count);

    UserProgress& progress;

    // All goods whose GoodKind has a `savedAs`. `counts` has their amounts, `times` has the dates when they expire.
    std::map<GoodType, Setting<int>> counts;
    std::map<GoodType, SettingTimestamp> times;

    Setting<int> hearts{"hearts", 5};
    Setting<bool> hasFirstAdditionalHeart{"hasFirstAdditionalHeart", false};
    Setting<bool> tempHeartToRemove{"tempHeartLoss", false};
    JsonSetting<Goods> boostersOfNextLevel{"boostersOfNextLevel", {}};   // taken from the stock for a level that hasn't started yet
    Setting<bool> tempStormToRemove{"tempStormToRemove", false};   // unused, but still saved
    SettingTimestamp lastHeartAt{"lastHeartAt", 0};
    SettingTimestamp nextFreeHeartAt{"nextFreeHeartAt", 0};
    SettingTimestamp nextFreeGiftAt{"nextFreeGiftAt", 0};
    Setting<int> waitingPassTickets{"waitingBattlePassTickets", 0};
    SettingsGenericList<std::int64_t> paidPassEnds{"paidBattlePassEnds"};   // the latest 12, oldest first
    Setting<int> unspunGoldenSpins{"unspunGoldenSpins", 0};

    // Not saved
    std::map<GoodType, CommandLibrary::PendingAmount> goodsOnHold;
    // True until a level starts. If a life is at stake before that, the player has closed the game during a level, and
    // UpdateHearts() takes the life.
    bool isHeartFromLastSession = true;
};

extern template class JsonSetting<UserConsumables::Goods>;

}  // namespace Corvex
