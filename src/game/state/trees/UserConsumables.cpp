#include "game/state/trees/UserConsumables.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/words/GoodKind.h"

namespace Corvex {

template class JsonSetting<UserConsumables::Goods>;

using Assertions::Assert;
using Zuzivaz::BoostTypes;
using Zuzivaz::SpecialType;

namespace {

constexpr int maxCount = 1'000'000'000;

std::optional<GoodType> GetGood(const GoodKind* kind) { return kind ? std::optional(kind->good) : std::nullopt; }

int CountAll(const std::map<GoodType, Setting<int>>& counts, GoodKind::Group group) {
    int total = 0;
    for (auto& [good, count] : counts) total += GoodKind::Find(good)->group == group ? count.GetValue() : 0;
    return total;
}

}  // namespace

// Lists what the game saves about the player's goods, for example how much gold and how many lives (hearts) they have. Values in
// AddSettings() are only saved on this phone. Values in AddSyncedSettings() are also sent to the backend, so that the player has
// them on other phones, too.
//
// Don't rename these values, because existing saved games contain their names.
UserConsumables::UserConsumables(UserProgress& progress) : progress(progress) {
    SetName("consumables");
    for (const GoodKind& kind : GoodKind::GetAll()) {
        const bool hasOwnSetting = !kind.savedAs.empty();   // false for lives, which are saved below
        if (hasOwnSetting) AddSettingOf(kind);
    }
    AddSettings(hearts, hasFirstAdditionalHeart, tempHeartToRemove, boostersOfNextLevel, tempStormToRemove);
    AddSyncedSetting(lastHeartAt);
    AddSettings(nextFreeHeartAt, nextFreeGiftAt);
    AddSyncedSettings(waitingPassTickets, unspunGoldenSpins, paidPassEnds);
}

// Creates the setting that saves how many the player has of a good, or until when they have it.
void UserConsumables::AddSettingOf(const GoodKind& kind) {
    const std::string key(kind.savedAs);
    if (kind.group == GoodKind::Group::Time) {
        SettingTimestamp& end = times.try_emplace(kind.good, key, 0).first->second;
        return AddSyncedSetting(end);
    }
    Setting<int>& count = counts.try_emplace(kind.good, key, 0).first->second;
    // The saved key is misspelled, but the server's name is correct.
    AddSyncedSetting(count, kind.good == GoodType::BoostHighlight ? "boostHighlight" : key);
    if (!kind.IsForLevels()) return;   // neither a booster nor a power-up
    auto& anyChanged = kind.group == GoodKind::Group::PowerUp ? powerUpChanged : boostChanged;
    count.changed.Add([&anyChanged](Setting<>& leaf) { anyChanged(leaf); });
}

bool UserConsumables::IsPassPaid(std::int64_t end) const {
    return std::ranges::find(paidPassEnds.GetList(), end) != paidPassEnds.GetList().end();
}

// Remembers that the player has paid for a city pass. If the phone's clock was wrong, the pass starts a second time, and they don't
// have to pay again. It is identified by its end date, because the next pass can have the same ID.
void UserConsumables::SetPassPaid(std::int64_t end) {
    constexpr std::size_t maxPasses = 12;   // the oldest one is forgotten then, so that the saved list stays short
    if (IsPassPaid(end)) return;
    auto ends = paidPassEnds.GetList();
    if (ends.size() == maxPasses) ends.erase(ends.begin());
    ends.push_back(end);
    paidPassEnds.SetFromList(ends);
}

void UserConsumables::SetPiggyBankGold(int amount) {
    const int maxGold = DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank.maxGoldPurchase;
    counts.at(GoodType::PiggyGold).SetValue(std::min(amount, maxGold));
}

Setting<int>* UserConsumables::GetGoodSetting(GoodType type) {
    if (type == GoodType::Heart) return &hearts;
    const auto count = counts.find(type);
    return count != counts.end() ? &count->second : nullptr;
}

std::optional<GoodType> UserConsumables::GetPowerUpGoodType(SpecialType type) { return GetGood(GoodKind::Find(type)); }
std::optional<GoodType> UserConsumables::GetBoostGoodType(BoostTypes type) { return GetGood(GoodKind::Find(type)); }

int UserConsumables::GetPowerUpAmount(SpecialType type) {
    const auto good = GetPowerUpGoodType(type);
    return good ? GetGoodSetting(*good)->GetValue() : 0;
}

int UserConsumables::GetBoostAmount(BoostTypes type) {
    const auto good = GetBoostGoodType(type);
    return good ? GetGoodSetting(*good)->GetValue() : 0;
}

int UserConsumables::GetTotalPowerUpCount() const { return CountAll(counts, GoodKind::Group::PowerUp); }
int UserConsumables::GetTotalBoostCount() const { return CountAll(counts, GoodKind::Group::Booster); }

void UserConsumables::SetTempStormToRemove(bool remove) {
    Assert::IsTrue(GetTempStormToRemove() != remove, "tempStormToRemove.Value != value");
    tempStormToRemove.SetValue(remove);
}

bool UserConsumables::IsUnlimitedTimeType(GoodType type) {
    const GoodKind* kind = GoodKind::Find(type);
    return kind && kind->group == GoodKind::Group::Time;
}

// The backend decides how many the player has of some goods. Applies its counts, and adds what the player has gained or spent since
// this device has sent its own counts.
void UserConsumables::SyncProtectedGoods(const Goods& protectedGoods, const Goods& countsWhenSent) {
    for (auto& [type, count] : protectedGoods) {
        Setting<int>* setting = GetGoodSetting(type);
        if (!setting) continue;
        const auto sent = countsWhenSent.find(type);
        const std::int64_t changeSince =
            sent != countsWhenSent.end() ? std::int64_t{setting->GetValue()} - sent->second : 0;
        setting->SetValue(static_cast<int>(std::clamp<std::int64_t>(count + changeSince, 0, maxCount)));
    }
}

// Returns how many the player has of each good that is counted.
UserConsumables::Goods UserConsumables::GetCounts() {
    Goods counts;
    for (const auto& [type, name] : Engine::GetEnumNames<GoodType>()) {
        if (const Setting<int>* setting = GetGoodSetting(type)) counts[type] = setting->GetValue();
    }
    return counts;
}

// --- Goods on hold

int UserConsumables::GetHiddenAmount(GoodType good) const {
    const auto held = goodsOnHold.find(good);
    return held != goodsOnHold.end() ? held->second.GetCount() : 0;
}

// When the player gets a reward, it belongs to them at once. But the counters on the screen only show it when its animation has
// arrived there. Until then, it is on hold. Changes how many of a good are on hold, and returns the new number.
//
// It is usually a mistake if more are released than were on hold. The caller can allow that with `mayBeNegative`.
int UserConsumables::IncreaseGoodOnHoldBy(GoodType good, int change, bool mayBeNegative) {
    CommandLibrary::PendingAmount& held = goodsOnHold[good];
    held.Add(change);
    if (!mayBeNegative) Assert::IsTrue(held.GetCount() >= 0);
    return held.GetCount();
}

void UserConsumables::HoldRewardGoods(const Goods& goods) {
    for (auto& [good, amount] : goods) IncreaseGoodOnHoldBy(good, amount, /*mayBeNegative=*/false);
}

void UserConsumables::ReleaseRewardGoods(const Goods& goods, bool mayBeNegative) {
    for (auto& [good, amount] : goods) IncreaseGoodOnHoldBy(good, -amount, mayBeNegative);
}

}  // namespace Corvex
