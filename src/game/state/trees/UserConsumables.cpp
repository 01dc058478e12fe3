#include "game/state/trees/UserConsumables.h"

#include <algorithm>

#include "engine/core/Enum.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/words/BoostTypes.h"
#include "game/words/TileTypes.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsItemReceivedData;
using Assertions::Assert;
using Zuzivaz::BoostTypes;
using Zuzivaz::SpecialType;

namespace {

constexpr std::pair<SpecialType, GoodType> powerUps[] = {
    {SpecialType::Bomb, GoodType::PowerUpBomb}, {SpecialType::Hint, GoodType::PowerUpHint},
    {SpecialType::Shuffle, GoodType::PowerUpShuffle}, {SpecialType::Undo, GoodType::PowerUpUndo},
    {SpecialType::Dart, GoodType::PowerUpDart}, {SpecialType::HighlightBoost, GoodType::BoostHighlight},
};
constexpr std::pair<BoostTypes, GoodType> boosts[] = {
    {BoostTypes::ScoreMultiplier, GoodType::BoostScore},
    {BoostTypes::TwoAdditionalBombs, GoodType::BoostBombs},
    {BoostTypes::HighlightPlayableTiles, GoodType::BoostHighlight},
    {BoostTypes::Bunny, GoodType::BoostBunny},
    {BoostTypes::Undo, GoodType::PowerUpUndo},
    {BoostTypes::Dart, GoodType::PowerUpDart},
    {BoostTypes::Storm, GoodType::BoostStorm},
};

constexpr int mostOfAGood = 1'000'000'000;

template <class Table, class Type>
std::optional<GoodType> FindGood(const Table& table, Type type) {
    for (auto& [each, good] : table) {
        if (each == type) return good;
    }
    return {};
}

}  // namespace

UserConsumables::UserConsumables(UserProgress& progress) : progress(progress) {
    // What is saved is read back by these names and in this order. The local ones are never sent.
    SetName("consumables");
    AddSyncedSettings(gold, powerUpBomb, powerUpHint, powerUpShuffle, powerUpUndo, powerUpDart, boostBomb, boostStorm,
                      boostBunny, boostScore);
    AddSyncedSetting(boostHighlight, "boostHighlight");
    AddSettings(hearts, hasFirstAdditionalHeart, tempHeartToRemove, tempStormToRemove);
    AddSyncedSettings(unlimitedHeartsUntil, lastHeartAt);
    AddSettings(nextFreeHeartAt, nextFreeGiftAt);
    AddSyncedSettings(piggyBankGold, battlePassTicket, goldenSpinTicket, shell, unlimitedBoostHighlight,
                      unlimitedBoostScoreUntil, unlimitedBoostBombUntil, unlimitedBoostBunnyUntil, waitingPassTickets,
                      unspunGoldenSpins, paidPassEnds);

    for (auto* boost : {&boostBomb, &boostBunny, &boostScore, &boostHighlight}) {
        boost->changed.Add([this](Setting<>& leaf) { boostChanged(leaf); });
    }
    for (auto* powerUp : {&powerUpBomb, &powerUpHint, &powerUpShuffle, &powerUpUndo, &powerUpDart}) {
        powerUp->changed.Add([this](Setting<>& leaf) { powerUpChanged(leaf); });
    }
}

bool UserConsumables::IsPassPaid(std::int64_t end) const {
    return std::ranges::find(paidPassEnds.GetList(), end) != paidPassEnds.GetList().end();
}

void UserConsumables::SetPassPaid(std::int64_t end) {
    constexpr std::size_t kept = 12;
    if (IsPassPaid(end)) return;
    auto ends = paidPassEnds.GetList();
    if (ends.size() == kept) ends.erase(ends.begin());
    ends.push_back(end);
    paidPassEnds.SetFromList(ends);
}

void UserConsumables::SetPiggyBankGold(int amount) {
    piggyBankGold.SetValue(std::min(amount, DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank.maxGoldPurchase));
}

Setting<int>* UserConsumables::GetGoodSetting(GoodType type) {
    switch (type) {
        case GoodType::PowerUpBomb: return &powerUpBomb;
        case GoodType::PowerUpHint: return &powerUpHint;
        case GoodType::PowerUpShuffle: return &powerUpShuffle;
        case GoodType::PowerUpUndo: return &powerUpUndo;
        case GoodType::PowerUpDart: return &powerUpDart;
        case GoodType::BoostHighlight: return &boostHighlight;
        case GoodType::BoostBombs: return &boostBomb;
        case GoodType::BoostScore: return &boostScore;
        case GoodType::BoostBunny: return &boostBunny;
        case GoodType::BoostStorm: return &boostStorm;
        case GoodType::Heart: return &hearts;
        case GoodType::Gold: return &gold;
        case GoodType::PiggyGold: return &piggyBankGold;
        case GoodType::Shell: return &shell;
        case GoodType::BattlePassTicket: return &battlePassTicket;
        case GoodType::GoldenSpinTicket: return &goldenSpinTicket;
        default: return nullptr;
    }
}

std::optional<GoodType> UserConsumables::GetPowerUpGoodType(SpecialType type) { return FindGood(powerUps, type); }
std::optional<GoodType> UserConsumables::GetBoostGoodType(BoostTypes type) { return FindGood(boosts, type); }

int UserConsumables::GetPowerUpAmount(SpecialType type) {
    const auto good = GetPowerUpGoodType(type);
    return good ? GetGoodSetting(*good)->GetValue() : 0;
}

int UserConsumables::GetBoostAmount(BoostTypes type) {
    const auto good = GetBoostGoodType(type);
    return good ? GetGoodSetting(*good)->GetValue() : 0;
}

int UserConsumables::GetTotalPowerUpCount() const {
    return powerUpBomb.GetValue() + powerUpHint.GetValue() + powerUpShuffle.GetValue() + powerUpUndo.GetValue() +
           powerUpDart.GetValue();
}

int UserConsumables::GetTotalBoostCount() const {
    return boostBomb.GetValue() + boostBunny.GetValue() + boostScore.GetValue() + boostHighlight.GetValue();
}

void UserConsumables::SetTempStormToRemove(bool remove) {
    Assert::IsTrue(GetTempStormToRemove() != remove, "tempStormToRemove.Value != value");
    tempStormToRemove.SetValue(remove);
}

bool UserConsumables::IsUnlimitedTimeType(GoodType type) {
    using enum GoodType;
    return type == UnlimitedHeart || type == UnlimitedBoostBomb || type == UnlimitedBoostScore || type == UnlimitedBoostBunny ||
           type == UnlimitedBoostHighlight;
}

SettingTimestamp* UserConsumables::GetUnlimitedTimestamp(GoodType type) {
    switch (type) {
        case GoodType::UnlimitedHeart: return &unlimitedHeartsUntil;
        case GoodType::UnlimitedBoostBomb: return &unlimitedBoostBombUntil;
        case GoodType::UnlimitedBoostScore: return &unlimitedBoostScoreUntil;
        case GoodType::UnlimitedBoostBunny: return &unlimitedBoostBunnyUntil;
        case GoodType::UnlimitedBoostHighlight: return &unlimitedBoostHighlight;
        default: return nullptr;
    }
}

void UserConsumables::SyncProtectedGoods(const Goods& protectedGoods, const Goods& countsThen) {
    for (auto& [type, count] : protectedGoods) {
        Setting<int>* setting = GetGoodSetting(type);
        if (!setting) continue;
        const auto then = countsThen.find(type);
        const std::int64_t moved = then != countsThen.end() ? std::int64_t{setting->GetValue()} - then->second : 0;
        setting->SetValue(static_cast<int>(std::clamp<std::int64_t>(count + moved, 0, mostOfAGood)));
    }
}

UserConsumables::Goods UserConsumables::GetCounts() {
    Goods counts;
    for (const auto& [type, name] : Engine::GetEnumNames<GoodType>()) {
        if (const Setting<int>* setting = GetGoodSetting(type)) counts[type] = setting->GetValue();
    }
    return counts;
}

// --- Goods on hold

int UserConsumables::GetGoodOnHold(GoodType good) const {
    const auto held = goodsOnHold.find(good);
    return held != goodsOnHold.end() ? held->second.GetCount() : 0;
}

int UserConsumables::IncreaseGoodOnHoldBy(GoodType good, int value, bool forceUpdate) {
    CommandLibrary::OnHold& held = goodsOnHold[good];
    held.Add(value);
    if (!forceUpdate) Assert::IsTrue(held.GetCount() >= 0);
    return held.GetCount();
}

void UserConsumables::HoldRewardGoods(const Goods& goods) {
    for (auto& [good, amount] : goods) IncreaseGoodOnHoldBy(good, amount, false);
}

void UserConsumables::ReleaseRewardGoods(const Goods& goods, bool forceUpdate) {
    for (auto& [good, amount] : goods) IncreaseGoodOnHoldBy(good, -amount, forceUpdate);
}

}  // namespace Corvex
