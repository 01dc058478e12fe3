#include "game/state/trees/BundleContents.h"

#include <algorithm>

#include "engine/core/Random.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/ports/IStorePrices.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

namespace {

// Random gifts only contain goods that the player already knows. These are the goods whose tutorials they have passed.
std::vector<GoodType> FindKnownGoods(WorldLevelIndex furthestLevel) {
    std::vector<GoodType> knownGoods;
    for (const GoodType type : Bundle::Randomizer::GetGoodsSelection()) {
        const WorldLevelIndex tutorialLevel = FTUEManager::GetInstance()->GetGoodFtueIndex(type);
        if (tutorialLevel < furthestLevel) knownGoods.push_back(type);
    }
    return knownGoods;
}

}  // namespace

// Some bundles contain all souvenirs that the player still needs for their city, or for its next closed gate. Finds out which ones
// these are, and adds them.
void BundleContents::FillCollectables(Bundle& bundle, UserProgress& progress) {
    if (!bundle.collectables.empty() || !(bundle.grantCityCollectables || bundle.grantGateCollectables)) return;
    const int cityId = progress.GetMaxWorld();
    const auto* city = progress.GetConfiguration().GetCity(cityId);
    if (!city) return;

    CollectionSetting& collection = progress.GetWorld(cityId).GetCollection();
    const int currentGate = collection.GetCurrentGateIndex(*city);
    for (int gate = 0; gate < city->GetGateCount(); ++gate) {
        if (!bundle.grantCityCollectables && gate != currentGate) continue;
        for (const int souvenir : city->GetCollectableIndicesForGate(gate)) {
            const int owned = collection.GetCollectables()[souvenir].GetAmount();
            const int missing = city->GetRequiredAmountForCollectable(souvenir) - owned;
            if (missing > 0) bundle.collectables[cityId].collectables.emplace(souvenir, missing);
        }
    }
}

// Called before the player gets a gift (`bundle`). Some gifts contain random goods, such as boosters, and gold for the player's
// piggy bank. Chooses both. If the player also gets souvenirs with the gift, it contains fewer other goods.
void BundleContents::RandomizeGoods(Bundle& bundle, UserDataBehaviour& player, int souvenirCount) {
    GameConfigurationWrapper& configuration = player.GetProgress().GetConfiguration();
    const std::vector<GoodType> knownGoods = FindKnownGoods(player.GetProgress().GetMax());
    const bool hasRandomGoods = bundle.Randomize(knownGoods, configuration, souvenirCount);   // false if this gift has fixed goods
    if (hasRandomGoods) AddGoldForPiggyBank(bundle, player);
    Rebalance(bundle, player);   // exchanges goods for gold if the player already has plenty of them
}

// Exchanges goods for gold if the player already has plenty of them.
void BundleContents::Rebalance(Bundle& bundle, UserDataBehaviour& player) {
    const GameConfigurationWrapper& configuration = player.GetProgress().GetConfiguration();
    if (!configuration.consumablesBalancingConfig) return;
    const auto getOwnedAmount = [&](GoodType type) {
        const Setting<int>* setting = player.GetConsumables().GetGoodSetting(type);
        return setting ? std::optional(setting->GetValue()) : std::nullopt;
    };
    bundle.Rebalance(*configuration.consumablesBalancingConfig, configuration, getOwnedAmount);
}

// Adds gold for the piggy bank, which collects gold until the player buys it. Once it is full, only a limited number of gifts still
// contains gold for it.
void BundleContents::AddGoldForPiggyBank(Bundle& bundle, UserDataBehaviour& player) {
    const auto store = DataFramework::Find<IStorePrices>();
    if (!store || !store->HasPrices()) return;   // the player couldn't buy the piggy bank
    const auto& piggyBank = player.GetProgress().GetConfiguration().ui.piggyBank;
    const int giftsSinceFull = player.GetSettings().GetPiggyGiftsAfterFullGiven();
    const bool isFull = player.GetConsumables().GetPiggyBankGold() >= piggyBank.maxGoldPurchase;
    if (isFull && giftsSinceFull >= piggyBank.piggyGiftsAfterFullCount) return;
    const int gold = Engine::Random::Range(bundle.randomizer.minPiggyGoldValue, bundle.randomizer.maxPiggyGoldValue + 1);
    bundle.Set(GoodType::PiggyGold, gold);
    if (isFull && gold > 0) player.GetSettings().SetPiggyGiftsAfterFullGiven(giftsSinceFull + 1);
}

}  // namespace Corvex
