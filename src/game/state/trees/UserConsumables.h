#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "game/foundation/commands/OnHold.h"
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

// The goods that the player holds. Whatever the game gives or takes goes through UpdateVirtualGoods: it applies the caps,
// grants what is more than a count, and tells analytics. Two things pass it by: the life that a lost level costs, and counts
// that the backend dictates.
class UserConsumables : public Setting<> {
public:
    using Goods = std::map<GoodType, int>;
    using AnalyticsItemReceivedData = AnalyticsDataDispatching::AnalyticsItemReceivedData;

    explicit UserConsumables(UserProgress& progress);

    UserProgress& GetProgress() const { return progress; }

    // The record tells why, and comes back filled. Amounts are never negative: debits are taken, what is in the bundle
    // is granted. Who already holds as many boosters as the configuration allows gets no more, unless forced.
    enum class VirtualGoodsAction { Debit = -1, Credit = 1 };
    using ItemRecord = std::shared_ptr<AnalyticsItemReceivedData>;
    ItemRecord UpdateVirtualGoods(AnalyticsItemReceivedData trackingData, Bundle* bundle, const Goods& debits = {},
                                  bool forceConsumables = false, bool fireDirectly = true);
    ItemRecord UpdateVirtualGoods(AnalyticsItemReceivedData trackingData, const Goods& goods,
                                  const std::set<ImmediateGoodType>& immediateGoods = {}, const Goods& debits = {},
                                  bool fireDirectly = true);
    // The same for what is shown later, in a box or a popup: its counters leave it out from this very moment on, until that has
    // opened, nobody keeps the bundle any more, or he plays a level.
    void GrantUnseen(AnalyticsItemReceivedData trackingData, Bundle& bundle, const Goods& debits = {});
    void RemoveStorm();
    // Counts that the backend dictates. What has come and gone since it was told of them stays.
    void SyncProtectedGoods(const Goods& protectedGoods, const Goods& countsThen = {});
    Goods GetCounts();

    // Counts. A good without one has no setting.
    int GetGold() const { return GetCount(GoodType::Gold); }
    void SetGold(int amount) { counts.at(GoodType::Gold).SetValue(amount); }
    int GetShell() const { return GetCount(GoodType::Shell); }
    void SetShell(int amount) { counts.at(GoodType::Shell).SetValue(amount); }
    int GetPiggyBankGold() const { return GetCount(GoodType::PiggyGold); }
    void SetPiggyBankGold(int amount);
    PROPERTY(int, WaitingPassTickets, waitingPassTickets)   // paid for while no pass could use them: for the next one
    bool IsPassPaid(std::int64_t end) const;                // passes are known by their ends, in Unix milliseconds
    void SetPassPaid(std::int64_t end);
    PROPERTY(int, UnspunGoldenSpins, unspunGoldenSpins)     // paid for, and the player's until he spins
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

    // Goods that last for a while, and pauses. What is left is in seconds.
    static bool IsUnlimitedTimeType(GoodType type);
    double GetUnlimitedTimeLeft(GoodType type) const { return times.at(type).GetSecondsLeft(longestUnlimited); }
    double GetUnlimitedBoostHighlightLeft() const { return GetUnlimitedTimeLeft(GoodType::UnlimitedBoostHighlight); }
    double GetUnlimitedBoostScoreTimeLeft() const { return GetUnlimitedTimeLeft(GoodType::UnlimitedBoostScore); }
    double GetUnlimitedBoostBombTimeLeft() const { return GetUnlimitedTimeLeft(GoodType::UnlimitedBoostBomb); }
    double GetUnlimitedBoostBunnyTimeLeft() const { return GetUnlimitedTimeLeft(GoodType::UnlimitedBoostBunny); }
    double GetFreeGiftCooldownLeft(Deadline::Seconds longest) const { return nextFreeGiftAt.GetSecondsLeft(longest); }
    void SetFreeGiftCooldownSeconds(double seconds) { nextFreeGiftAt.SetSecondsLeft(seconds); }
    double GetFreeHeartCooldownLeft(Deadline::Seconds longest) const { return nextFreeHeartAt.GetSecondsLeft(longest); }
    void SetFreeHeartCooldownSeconds(double seconds) { nextFreeHeartAt.SetSecondsLeft(seconds); }

    // Lives. One is at stake from the start of a level on, saved, so that who leaves in the middle loses it at the next
    // start.
    int GetMaxHearts() const;
    int GetHearts() const { return std::min(hearts.GetValue(), GetMaxHearts()); }
    void SetHearts(int count);
    bool HasMaxHearts() const { return GetHearts() == GetMaxHearts(); }
    bool HasFirstAdditionalHeart() const { return hasFirstAdditionalHeart.GetValue(); }
    void SetHasFirstAdditionalHeart(bool has) { hasFirstAdditionalHeart.SetValue(has); }
    void RefillHearts();
    void UpdateHearts();                                    // each frame: they come back one by one
    double GetHeartRespawnSeconds() const;
    Engine::UtcTime GetLastHeartAt() const { return lastHeartAt.GetDate(); }
    void SetLastHeartAt(Engine::UtcTime date) { lastHeartAt.SetDate(date); }
    double GetNextHeartInSeconds() const { return GetHeartRespawnSeconds() - lastHeartAt.GetSecondsSince(); }
    Engine::UtcTime CalcMaxHeartDate() const;               // when they will be full
    double GetUnlimitedHeartsSecondsLeft() const { return GetUnlimitedTimeLeft(GoodType::UnlimitedHeart); }
    bool GetUnlimitedHeartsActive() const { return GetUnlimitedHeartsSecondsLeft() > 0; }
    bool HasRoomForUnlimitedHearts(int minutes) const;      // for all of them

    void HandleLevelStart(bool hasUnlimitedHearts);
    void HandleLevelQuit(LeaveLevelType leaveType);
    bool GetTempHeartToRemove() const { return tempHeartToRemove.GetValue(); }
    void SetTempHeartToRemove(bool remove);
    bool ShouldApplyHeartLoss() const { return GetTempHeartToRemove() && !tempHeartLossApplied; }
    void ApplyTempHeartLoss();

    // Goods that he has, and whose counters show them later.
    [[nodiscard]] CommandLibrary::Token Hold(GoodType good, int amount) { return goodsOnHold[good].Hold(amount); }
    void HoldRewardGoods(const Goods& goods);   // until they are released: for who can't keep a token, and so far all can
    void HoldRewardGoods(GoodType good, int amount) { HoldRewardGoods({{good, amount}}); }
    void ReleaseRewardGoods(const Goods& goods, bool forceUpdate = false);
    void ReleaseRewardGoods(GoodType good, int amount) { ReleaseRewardGoods({{good, amount}}); }
    int GetGoodOnHold(GoodType good) const;
    Engine::Event<> onHoldGoodsChanged;   // for whoever holds or releases them to raise; so far nobody does

    Engine::Event<Setting<>&>& HeartsChanged() { return hearts.changed; }
    Engine::Event<Setting<>&>& HasFirstAdditionalHeartChanged() { return hasFirstAdditionalHeart.changed; }
    Engine::Event<Setting<>&>& GoldChanged() { return counts.at(GoodType::Gold).changed; }
    Engine::Event<Setting<>&>& PiggyBankGoldChanged() { return counts.at(GoodType::PiggyGold).changed; }
    Engine::Event<Setting<>&>& ShellAmountChanged() { return counts.at(GoodType::Shell).changed; }
    Engine::Event<Setting<>&>& BoostBombChanged() { return counts.at(GoodType::BoostBombs).changed; }
    Engine::Event<Setting<>&>& BunnyBoostChanged() { return counts.at(GoodType::BoostBunny).changed; }
    Engine::Event<Setting<>&>& BoostScoreChanged() { return counts.at(GoodType::BoostScore).changed; }
    Engine::Event<Setting<>&>& BoostHighlightChanged() { return counts.at(GoodType::BoostHighlight).changed; }
    Engine::Event<Setting<>&> boostChanged;     // any but the storm
    Engine::Event<Setting<>&> powerUpChanged;   // any

    // Free boosters for an advertisement, before a level.
    bool boosterFlashlightAdWatched = false, boosterBombAdWatched = false;
    bool boosterDogAdWatched = false, boosterComboAdWatched = false;
    int preLevelBoosterSelectedForAd = -1;

private:
    // One update on its way: what it moves, and the record that it fills.
    class Update;

    static constexpr std::chrono::days longestUnlimited{30};   // of all that he gets together

    int GetCount(GoodType type) const { return counts.at(type).GetValue(); }
    void AddSettingOf(const GoodKind& kind);
    void UpdateUnlimitedTimes();
    int IncreaseGoodOnHoldBy(GoodType good, int value, bool forceUpdate);
    void AddHearts(AnalyticsDataDispatching::ItemReceivedReason reason, int count);

    UserProgress& progress;

    // Of each good that its GoodKind has saved here: how many there are, or until when it lasts
    std::map<GoodType, Setting<int>> counts;
    std::map<GoodType, SettingTimestamp> times;

    Setting<int> hearts{"hearts", 5};
    Setting<bool> hasFirstAdditionalHeart{"hasFirstAdditionalHeart", false};
    Setting<bool> tempHeartToRemove{"tempHeartLoss", false};
    Setting<bool> tempStormToRemove{"tempStormToRemove", false};
    SettingTimestamp lastHeartAt{"lastHeartAt", 0};
    SettingTimestamp nextFreeHeartAt{"nextFreeHeartAt", 0};
    SettingTimestamp nextFreeGiftAt{"nextFreeGiftAt", 0};
    Setting<int> waitingPassTickets{"waitingBattlePassTickets", 0};
    SettingsGenericList<std::int64_t> paidPassEnds{"paidBattlePassEnds"};   // the last ones, the latest last
    Setting<int> unspunGoldenSpins{"unspunGoldenSpins", 0};
    SettingTimestamp unlimitedSeenAt{"unlimitedSeenAt", 0};   // the latest date that mattered to unlimited times
    JsonSetting<Goods> unlimitedSetBack{"unlimitedSetBack", {}};   // the seconds by which each went back with the clock

    // Only for as long as the game runs.
    std::map<GoodType, CommandLibrary::OnHold> goodsOnHold;
    bool tempHeartLossApplied = false;   // the stake of this start is known
};

extern template class JsonSetting<UserConsumables::Goods>;

}  // namespace Corvex
