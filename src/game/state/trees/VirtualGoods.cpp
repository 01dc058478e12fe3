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
    // `record` collects the changes for analytics. With `ignoreLimits`, the player also gets goods of which they have the maximum.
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
    static void EndOffersForGate();
    void Report(const std::string& item, int amount, int goldValue,
                VirtualGoodsAction action = VirtualGoodsAction::Credit);

    UserConsumables& consumables;
    UserProgress& progress;
    GameConfigurationWrapper& configuration;
    AnalyticsItemReceivedData& record;
    std::string bundleId;
    bool ignoreLimits;
};

// Called whenever the player gets or loses something, such as gold or boosters. First takes `debits` from them, usually the price.
// Then gives them what is in `bundle`. Some bundles contain "all souvenirs that the player still needs". Then also adds these
// souvenirs to `bundle`, so that the caller can show them.
//
// With `ignoreLimits`, they get everything, even if they already have the maximum. Returns a report for analytics. If `reportNow`
// is false, the caller adds more to the report, and sends it.
UserConsumables::ItemRecord UserConsumables::UpdateVirtualGoods(AnalyticsItemReceivedData trackingData, Bundle* bundle,
                                                                const Goods& debits, bool ignoreLimits,
                                                                bool reportNow) {
    const auto record = std::make_shared<AnalyticsItemReceivedData>(std::move(trackingData));
    Update update(*this, *record, bundle, ignoreLimits);
    const int debitValue = update.ApplyGoods(debits, VirtualGoodsAction::Debit);
    const int creditValue = bundle ? update.Grant(*bundle) : 0;
    record->SetTotalCreditValue(creditValue).SetTotalDebitValue(debitValue);
    AddDogChallenge(*record);   // analytics expects this event in each report about goods
    if (reportNow) DataFramework::Get<AnalyticsDataDispatching::AnalyticsDataDispatcher>()->FireItemReceived(record);
    return record;
}

// Adds to a report how far the player is in the dog challenge, an event on the map.
void UserConsumables::AddDogChallenge(AnalyticsItemReceivedData& record) const {
    DogChallengeSetting& dog = progress.GetEvent<DogChallengeSetting>();
    const DogChallenge* challenge = dog.GetCurrentConfig();   // null if there is no such event now
    // Start and end are swapped, because analytics expects them this way.
    record.SetDogStartTimestamp(challenge ? dog.GetEndTimestamp(*challenge) : 0)
        .SetDogEndTimestamp(challenge ? dog.GetStartedTimestamp().GetValue() : 0)
        .SetDogAbsLevel(progress.GetConfiguration().GetAbsoluteLevelIndex(dog.GetLevel()) + 1);
}

// Takes `debits` from the player, and gives them `goods`. Reports this to analytics, together with `immediateGoods`. These aren't
// added to the player's goods, because they are used at once in the current level.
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
    HideUntilSeen(bundle);
    UpdateVirtualGoods(std::move(trackingData), &bundle, debits);
}

void UserConsumables::HideUntilSeen(Bundle& bundle) {
    if (bundle.unseen) return;
    bundle.unseen = std::make_shared<Bundle::UnseenGoods>();
    for (const auto& [good, amount] : bundle.goods) (*bundle.unseen)[good] = HideFromCounters(good, amount);
}

void UserConsumables::TakeBoostersIntoLevel(const Goods& boosters) {
    boostersOfNextLevel.SetParsedValue(boosters);
    if (boosters.empty()) return;
    UpdateVirtualGoods({ItemAction::Use, ItemReceivedReason::ConsumeBoost, ItemReceivedReasonGroup::PrelevelScreen},
                       /*bundle=*/nullptr, /*debits=*/boosters);
}

void UserConsumables::ReturnBoostersFromLevel() {
    if (!boostersOfNextLevel.IsModified()) return;
    const Goods boosters = boostersOfNextLevel.GetParsedValue();
    boostersOfNextLevel.Reset();
    // For analytics, this is the opposite of TakeBoostersIntoLevel(), which has the same reason.
    UpdateVirtualGoods({ItemAction::Bonus, ItemReceivedReason::ConsumeBoost, ItemReceivedReasonGroup::ConsumeBoost}, boosters);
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

// Gives the player an amount of one good, for example 100 gold. If `sign` is -1, takes it from them instead. Returns the amount
// that was given or taken. It is 0 if the player already has the maximum.
int UserConsumables::Update::ApplyGood(GoodType type, int amount, int sign) {
    const int change = amount * sign;
    ApplyEffect(type, amount, sign);   // some goods also do something at once, for example refill the player's lives
    if (type == GoodType::Heart) {   // lives
        consumables.SetHearts(consumables.GetHearts() + change);
    } else if (type == GoodType::PiggyGold) {
        consumables.SetPiggyBankGold(consumables.GetPiggyBankGold() + change);
    } else if (const auto time = consumables.times.find(type); time != consumables.times.end()) {
        ChangeEndTime(time->second, /*minutes=*/change);   // a good that lasts for a limited time
    } else if (Setting<int>* count = consumables.GetGoodSetting(type)) {
        const bool isLimited = sign > 0 && !ignoreLimits;
        const int maximum = isLimited ? configuration.GetAmountCap(type) : 0;   // 0 if there is no limit
        const bool hasMaximum = maximum > 0 && count->GetValue() >= maximum;
        if (hasMaximum) return 0;
        count->SetValue(count->GetValue() + change);   // can exceed the maximum, so that the player gets the complete amount
    }
    return amount;
}

// Some goods do something as soon as the player gets them. For example, an additional life also refills all others. This function
// does only that. ApplyGood() saves how many of the goods the player has. `sign` is 1 if they get the goods, and -1 if they are
// taken from them.
void UserConsumables::Update::ApplyEffect(GoodType type, int amount, int sign) {
    const int change = amount * sign;
    switch (type) {
        case GoodType::ExtraHeart: {
            // Raises the maximum number of lives by one, forever. This is only possible once, so other amounts are errors in the
            // configuration.
            const bool isValid = amount == 1;
            if (isValid) consumables.SetHasFirstAdditionalHeart(true);
            if (amount >= 1) FillOrRemoveHearts(sign);
            break;
        }
        case GoodType::UnlimitedHeart:
            if (amount >= 1) FillOrRemoveHearts(sign);   // the player then has all lives when the unlimited time ends
            // If they have bought this during a level, the level doesn't cost a life any more.
            if (change >= 1 && consumables.GetTempHeartToRemove()) consumables.SetTempHeartToRemove(false);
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

// Some goods last for a limited time, for example unlimited lives until 15:00 (`end`). Called when the player gets more of them.
// Adds these minutes to the time that is left. If `minutes` is negative, the goods end earlier.
void UserConsumables::Update::ChangeEndTime(SettingTimestamp& end, int minutes) {
    const double secondsLeft = end.GetSecondsLeft(maxUnlimitedTime) + minutes * 60.0;
    const double maxSeconds = Deadline::Seconds(maxUnlimitedTime).count();   // an end that is further away counts as an error
    end.SetSecondsLeft(std::min(secondsLeft, maxSeconds));
}

// Gives the player everything that is in a bundle, for example gold, boosters and souvenirs. Returns the value of these things in
// gold, for analytics. Some bundles contain "all souvenirs that the player still needs". Then adds these souvenirs to `bundle`, so
// that the caller can show them.
int UserConsumables::Update::Grant(Bundle& bundle) {
    if (!bundle.id.empty()) {
        LogContextHandler::SetLastBundleIdObtained(bundle.id);   // later errors in the log will mention this bundle
        record.SetBundleId(bundle.id);
    }
    int value = ApplyGoods(bundle.goods, VirtualGoodsAction::Credit);
    // The player uses these goods at once in the current level, which is up to the caller. They are only reported here.
    for (const ImmediateGoodType good : bundle.immediateGoods) {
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

// Gives the player a tile set. They usually collect its pieces for that, but can also get it at once.
void UserConsumables::Update::UnlockTileSet(int id) {
    TileSetSetting& tileSet = progress.GetTileSet(id);
    tileSet.SetCount(configuration.GetTileSet(id)->GetGoal());   // no pieces are missing any more
    tileSet.SetOwned(true);
    Report(fmt::format("tileset{}", id), 1, /*goldValue=*/0);
    progress.GetTileSetEvent().SetNewTileSetUnlocked(true);   // marks the button for tile sets until the player taps it
}

// Gives the player the souvenirs in a bundle. They need souvenirs to open the gates of a city. Returns the value of the souvenirs
// in gold, for analytics.
int UserConsumables::Update::GrantCollectables(Bundle& bundle) {
    int value = 0;
    BundleContents::FillCollectables(bundle, progress);   // some bundles contain all souvenirs that the player still needs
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

        const int gate = collection.GetCurrentGateIndex(*city);   // the next closed gate, or -1
        Assert::IsTrue(gate != -1, "gateIndex is -1 in " + city->cityName);   // usually, souvenirs are for a closed gate
        const bool hasAllForGate = gate != -1 && collection.GateClaimable(*city, gate);
        if (hasAllForGate) EndOffersForGate();   // ends offers that sell souvenirs for this gate
    }
    return value;
}

// Called when the player has all souvenirs for the next gate. Ends offers that sell souvenirs for this gate.
void UserConsumables::Update::EndOffersForGate() {
    // This must not throw. The caller hasn't saved the purchase yet, and would grant it again.
    Engine::Guard([] { DataFramework::Get<ITriggers>()->EndItems(ItemEndReason::GateUnlocked); },
                  "while ending offers after a gate was unlocked");
}

// Adds a change to the report for analytics, such as "goldCredit" and "goldCreditValue".
void UserConsumables::Update::Report(const std::string& item, int amount, int goldValue, VirtualGoodsAction action) {
    const std::string key = item + Engine::ToName(action);
    record.Set(key, AnalyticsDataEntry(amount));
    if (goldValue != 0) record.Set(key + "Value", AnalyticsDataEntry(goldValue));
}

}  // namespace Corvex
