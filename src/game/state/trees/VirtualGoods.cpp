#include <algorithm>

#include "engine/core/Barrier.h"
#include "engine/core/Enum.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/extensions/GenericEnumerableExtensions.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/LogContextHandler.h"
#include "game/state/events/DogChallengeSetting.h"
#include "game/state/events/LuckyWheelSetting.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/ports/IBattlePass.h"
#include "game/state/ports/ITriggers.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/words/BoostTypes.h"
#include "game/words/TileTypes.h"

namespace Corvex {

using AnalyticsDataDispatching::AnalyticsDataEntry;
using AnalyticsDataDispatching::AnalyticsItemReceivedData;
using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;
using Assertions::Assert;
using Extension::GenericEnumerableExtensions;
using Extension::StringExtensions;

// Does the work of a single call of UpdateVirtualGoods(). Reports each change to analytics, together with its value in gold. The
// functions that grant several things return their total value in gold.
class UserConsumables::Update {
public:
    Update(UserConsumables& consumables, AnalyticsItemReceivedData& record, const Bundle* bundle, bool ignoreLimits)
        : consumables(consumables),
          progress(consumables.progress),
          configuration(consumables.progress.GetConfiguration()),
          record(record),
          bundleId(bundle ? bundle->id : ""),
          ignoreLimits(ignoreLimits) {}

    int ApplyGoods(const Goods& goods, VirtualGoodsAction action);
    int Grant(Bundle& bundle);

private:
    int ApplyGood(GoodType type, int amount, int sign);
    void ApplyEffect(GoodType type, int amount, int sign);
    void FillOrRemoveHearts(int sign);
    void UsePassTickets(int count);
    void ChangeGoldenSpins(int change);
    void ChangeEndTime(SettingTimestamp& end, int minutes);
    int GrantProfileItems(const std::vector<int>& ids, ProfileSelectionContentType contentType);
    int GetPrice(ProfileSelectionContentType contentType, int id) const;
    void GrantTileSets(const Bundle& bundle);
    void UnlockTileSet(int id);
    int GrantCollectables(Bundle& bundle);
    void Report(const std::string& item, int amount, int goldValue,
                VirtualGoodsAction action = VirtualGoodsAction::Credit);

    UserConsumables& consumables;
    UserProgress& progress;
    GameConfigurationWrapper& configuration;
    AnalyticsItemReceivedData& record;
    std::string bundleId;
    bool ignoreLimits;
};

// Takes `debits` from the player, and grants the contents of `bundle`. `ignoreLimits` also grants goods of which the
// player already has the maximum. Returns the report for analytics, which has already been sent if `reportNow` is set.
UserConsumables::ItemRecord UserConsumables::UpdateVirtualGoods(AnalyticsItemReceivedData trackingData, Bundle* bundle,
                                                                const Goods& debits, bool ignoreLimits,
                                                                bool reportNow) {
    const auto record = std::make_shared<AnalyticsItemReceivedData>(std::move(trackingData));
    Update update(*this, *record, bundle, ignoreLimits);
    const int debitValue = update.ApplyGoods(debits, VirtualGoodsAction::Debit);
    const int creditValue = bundle ? update.Grant(*bundle) : 0;
    record->SetTotalCreditValue(creditValue).SetTotalDebitValue(debitValue);

    // Analytics expects the state of the dog challenge in each report about goods.
    DogChallengeSetting& dog = progress.GetEvent<DogChallengeSetting>();
    const DogChallenge* challenge = dog.GetCurrentConfig();
    // Start and end are swapped, because analytics expects them this way.
    record->SetDogStartTimestamp(challenge ? dog.GetEndTimestamp(*challenge) : 0)
        .SetDogEndTimestamp(challenge ? dog.GetStartedTimestamp().GetValue() : 0)
        .SetDogAbsLevel(progress.GetConfiguration().GetAbsoluteLevelIndex(dog.GetLevel()) + 1);

    if (reportNow) DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireItemReceived(record);
    return record;
}

// Grants and takes goods that don't belong to a bundle in the configuration.
UserConsumables::ItemRecord UserConsumables::UpdateVirtualGoods(AnalyticsItemReceivedData trackingData,
                                                                const Goods& goods,
                                                                const std::set<ImmediateGoodType>& immediateGoods,
                                                                const Goods& debits, bool reportNow) {
    Bundle bundle;
    bundle.goods = goods;
    bundle.immediateGoods = immediateGoods;
    return UpdateVirtualGoods(std::move(trackingData), &bundle, debits, /*ignoreLimits=*/false, reportNow);
}

void UserConsumables::GrantUnseen(AnalyticsItemReceivedData trackingData, Bundle& bundle, const Goods& debits) {
    bundle.unseen = std::make_shared<std::vector<CommandLibrary::Token>>();
    for (const auto& [good, amount] : bundle.goods) bundle.unseen->push_back(HideFromCounters(good, amount));
    UpdateVirtualGoods(std::move(trackingData), &bundle, debits);
}

void UserConsumables::RemoveStorm() {
    UpdateVirtualGoods({ItemAction::Use, ItemReceivedReason::ConsumeBoost, ItemReceivedReasonGroup::PrelevelScreen},
                       /*bundle=*/nullptr, /*debits=*/{{GoodType::BoostStorm, GetCount(GoodType::BoostStorm)}});
}

// Adds or subtracts goods that are counted, or that last for some time. Returns their value in gold, which is positive in both
// cases.
int UserConsumables::Update::ApplyGoods(const Goods& goods, VirtualGoodsAction action) {
    const int sign = action == VirtualGoodsAction::Credit ? 1 : -1;
    int totalValue = 0;
    for (auto& [type, amount] : goods) {
        Assert::IsTrue(amount >= 0);
        const int applied = ApplyGood(type, amount, sign);
        const int goldValue = type == GoodType::Gold ? applied : configuration.GetGoldValue(type, applied);
        Report(StringExtensions::ToCamelCase(Engine::ToName(type)), applied, goldValue, action);
        totalValue += goldValue;
    }
    return totalValue;
}

// Adds an amount of one good, or subtracts it if `sign` is -1. Returns the amount, which is positive in both cases, or 0 if the
// player already has the maximum.
int UserConsumables::Update::ApplyGood(GoodType type, int amount, int sign) {
    const int change = amount * sign;
    ApplyEffect(type, amount, sign);   // for example, refills the player's lives
    if (type == GoodType::Heart) {
        consumables.SetHearts(consumables.GetHearts() + change);
    } else if (type == GoodType::PiggyGold) {
        consumables.SetPiggyBankGold(consumables.GetPiggyBankGold() + change);
    } else if (const auto time = consumables.times.find(type); time != consumables.times.end()) {
        ChangeEndTime(time->second, /*minutes=*/change);
    } else if (Setting<int>* count = consumables.GetGoodSetting(type)) {
        const bool isLimited = sign > 0 && !ignoreLimits;
        const int cap = isLimited ? configuration.GetAmountCap(type) : 0;   // 0 if there is no limit
        if (cap > 0 && count->GetValue() >= cap) return 0;
        count->SetValue(count->GetValue() + change);   // the last credit may exceed the cap
    }
    return amount;
}

// Some goods have an effect as soon as the player gets them. For example, an additional life also refills all others. This function
// only handles the effect. ApplyGood() also changes how many the player has. `sign` is 1 if they get the goods, and -1 if they lose
// them.
void UserConsumables::Update::ApplyEffect(GoodType type, int amount, int sign) {
    const int change = amount * sign;
    switch (type) {
        case GoodType::ExtraHeart: {
            const bool isSingle = amount == 1;   // other amounts are errors in the configuration, and only refill the lives
            if (isSingle) consumables.SetHasFirstAdditionalHeart(true);   // raises the maximum number of lives by one
            if (amount >= 1) FillOrRemoveHearts(sign);
            break;
        }
        case GoodType::UnlimitedHeart:
            if (amount >= 1) FillOrRemoveHearts(sign);
            break;
        case GoodType::BattlePassTicket:
            if (change >= 1) UsePassTickets(change);
            break;
        case GoodType::GoldenSpinTicket: ChangeGoldenSpins(change); break;
        default: break;
    }
}

// Called for goods that refill the player's lives. If such a good is taken away, the player loses all lives.
void UserConsumables::Update::FillOrRemoveHearts(int sign) { consumables.SetHearts(sign > 0 ? consumables.GetMaxHearts() : 0); }

// A ticket makes the running city pass golden. If that isn't possible now, the tickets are kept for the next pass.
void UserConsumables::Update::UsePassTickets(int count) {
    const bool isUsed = DataFramework::Get<IBattlePass>()->EnableGoldenPass(bundleId);
    if (!isUsed) consumables.SetWaitingPassTickets(consumables.GetWaitingPassTickets() + count);
}

// Changes how often the player can still spin the golden wheel, and tells the wheel about new spins.
void UserConsumables::Update::ChangeGoldenSpins(int change) {
    consumables.SetUnspunGoldenSpins(std::max(0, consumables.GetUnspunGoldenSpins() + change));
    LuckyWheelSetting& wheel = progress.GetEvent<LuckyWheelSetting>();
    if (change >= 1 && wheel.GetCurrentConfig()) wheel.EnableGoldenSpin(bundleId);
}

// Some goods can be used without a limit until a certain time. Moves this time by some minutes.
void UserConsumables::Update::ChangeEndTime(SettingTimestamp& end, int minutes) {
    // If the player has changed the device's clock to get more time, corrects the end times first. The next check compares the
    // clock with the time that is saved here.
    consumables.UpdateUnlimitedTimes();
    consumables.lastClockTime.SetDate(Engine::Clock::GetUtc());
    const double seconds = end.GetSecondsLeft(maxUnlimitedTime) + minutes * 60.0;
    // A longer time than this maximum would count as expired.
    end.SetSecondsLeft(std::min(seconds, Deadline::Seconds(maxUnlimitedTime).count()));
}

// Grants the contents of a bundle, and returns the value of what it has granted, in gold. Doesn't grant immediate goods, which the
// caller uses at once in the current level. If the bundle stands for all souvenirs that the player still needs, GrantCollectables()
// adds them to it.
int UserConsumables::Update::Grant(Bundle& bundle) {
    if (!bundle.id.empty()) {
        LogContextHandler::SetLastBundleIdObtained(bundle.id);
        record.SetBundleId(bundle.id);
    }
    int value = ApplyGoods(bundle.goods, VirtualGoodsAction::Credit);
    for (const ImmediateGoodType good : bundle.immediateGoods) {   // only reported here
        record.Set(StringExtensions::ToCamelCase(Engine::ToName(good)), AnalyticsDataEntry(true));
    }
    value += GrantProfileItems(bundle.pictureIds, ProfileSelectionContentType::Picture);
    value += GrantProfileItems(bundle.profileBorderSpriteIds, ProfileSelectionContentType::Frame);
    GrantTileSets(bundle);
    return value + GrantCollectables(bundle);
}

// Grants pictures or frames for the player's profile, except those that they already have. Returns their value in gold.
int UserConsumables::Update::GrantProfileItems(const std::vector<int>& ids, ProfileSelectionContentType contentType) {
    const bool arePictures = contentType == ProfileSelectionContentType::Picture;
    std::vector<int> ownedIds = arePictures ? progress.GetBoughtPictures() : progress.GetBoughtFrames();
    int value = 0;
    for (const int id : ids) {
        const bool isNew = GenericEnumerableExtensions::AddIfNotExists(ownedIds, id);
        if (!isNew) continue;
        const int price = GetPrice(contentType, id);
        Report(fmt::format("{}{}", arePictures ? "picture" : "frame", id), /*amount=*/1, price);
        value += price;
    }
    if (arePictures) {
        progress.SetBoughtPictures(ownedIds);
    } else {
        progress.SetBoughtFrames(ownedIds);
    }
    return value;
}

// Returns what a picture or frame costs in gold, for analytics. Returns 0 if it is missing from the configuration.
int UserConsumables::Update::GetPrice(ProfileSelectionContentType contentType, int id) const {
    for (const auto& item : configuration.GetProfileSelectionData()) {
        if (item.contentType == contentType && item.contentValue == id) return item.goldPrice;
    }
    return 0;
}

// Grants tile sets, and pieces of tile sets. Players unlock a tile set when they have all its pieces.
void UserConsumables::Update::GrantTileSets(const Bundle& bundle) {
    for (const int id : bundle.tileSetIds) {
        if (configuration.HasTileSet(id) && !progress.HasTileSet(id)) UnlockTileSet(id);
    }
    for (auto& [id, pieces] : bundle.tileSetProgressStones) {
        TileSetSetting& tileSet = progress.GetTileSet(id);
        tileSet.SetCount(tileSet.GetCount() + pieces);
        Report(fmt::format("tilesetStones{}", id), pieces, /*goldValue=*/0);
        const auto* known = configuration.GetTileSet(id);   // null if the tile set was removed from the configuration
        if (known && tileSet.GetCount() >= known->GetGoal() && !tileSet.GetOwned()) UnlockTileSet(id);
    }
}

void UserConsumables::Update::UnlockTileSet(int id) {
    TileSetSetting& tileSet = progress.GetTileSet(id);
    tileSet.SetCount(configuration.GetTileSet(id)->GetGoal());
    tileSet.SetOwned(true);
    Report(fmt::format("tileset{}", id), 1, /*goldValue=*/0);
    progress.GetTileSetEvent().SetNewTileSetUnlocked(true);
}

// Grants souvenirs of cities, except those that are already complete. If the player can open the next gate now, offers for this
// gate end. Returns the souvenirs' value in gold.
int UserConsumables::Update::GrantCollectables(Bundle& bundle) {
    int value = 0;
    BundleContents::FillCollectables(bundle, progress);
    for (auto& [worldId, granted] : bundle.collectables) {
        const auto* city = configuration.GetCity(worldId);
        ASSERT_PRESENT(city);
        if (!city) continue;
        CollectionSetting& collection = progress.GetWorld(worldId).GetCollection();
        for (auto& [index, amount] : granted.collectables) {
            const int requiredAmount = city->GetRequiredAmountForCollectable(index);
            const bool isComplete = collection.GetCollectables()[index].GetAmount() >= requiredAmount;
            if (isComplete) continue;
            collection.IncreaseCollectableAmount(index, amount, *city);
            const int goldValue = amount * configuration.pricePerSouvenir;
            Report(fmt::format("collectable{}_{}", worldId, index), amount, goldValue);
            value += goldValue;
        }

        const int gate = collection.GetCurrentGateIndex(*city);
        Assert::IsTrue(gate != -1, "gateIndex is -1 in " + city->cityName);
        if (gate != -1 && collection.GateClaimable(*city, gate)) {
            // This must not throw. The caller hasn't saved the purchase yet, and would grant it again.
            Engine::Guard([] { DataFramework::Get<ITriggers>()->EndItems(ItemEndReason::GateUnlocked); },
                          "while ending offers after a gate was unlocked");
        }
    }
    return value;
}

// Adds a change to the report for analytics, such as "goldCredit" and "goldCreditValue".
void UserConsumables::Update::Report(const std::string& item, int amount, int goldValue, VirtualGoodsAction action) {
    const std::string key = item + Engine::ToName(action);
    record.Set(key, AnalyticsDataEntry(amount));
    if (goldValue != 0) record.Set(key + "Value", AnalyticsDataEntry(goldValue));
}

}  // namespace Corvex
