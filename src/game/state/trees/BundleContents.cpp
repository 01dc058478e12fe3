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

void BundleContents::FillCollectables(Bundle& bundle, UserProgress& progress) {
    if (!bundle.collectables.empty() || !(bundle.grantCityCollectables || bundle.grantGateCollectables)) return;
    const int cityId = progress.GetMaxWorld();
    const auto* city = progress.GetConfiguration().GetCity(cityId);
    if (!city) return;

    const int currentGate = progress.GetWorld(cityId).GetCollection().GetCurrentGateIndex(*city);
    for (int gate = 0; gate < city->GetGateCount(); ++gate) {
        if (!bundle.grantCityCollectables && gate != currentGate) continue;
        for (const int souvenir : city->GetCollectableIndicesForGate(gate)) {
            const int held = progress.GetWorld(cityId).GetCollection().GetCollectables()[souvenir].GetAmount();
            const int missing = city->GetRequiredAmountForCollectable(souvenir) - held;
            if (missing > 0) bundle.collectables[cityId].collectables.emplace(souvenir, missing);
        }
    }
}

void BundleContents::RandomizeGoods(Bundle& bundle, UserDataBehaviour& player, int collectibleCount) {
    GameConfigurationWrapper& document = player.GetProgress().GetConfiguration();
    std::vector<GoodType> known;
    std::ranges::copy_if(Bundle::Randomizer::GetGoodsSelection(), std::back_inserter(known), [&](GoodType type) {
        return FTUEManager::GetInstance()->GetGoodFtueIndex(type) < player.GetProgress().GetMax();
    });
    if (bundle.Randomize(known, document, collectibleCount)) AddPiggyGold(bundle, player);
    Rebalance(bundle, player);
}

void BundleContents::Rebalance(Bundle& bundle, UserDataBehaviour& player) {
    const GameConfigurationWrapper& document = player.GetProgress().GetConfiguration();
    if (!document.consumablesBalancingConfig) return;
    bundle.Rebalance(*document.consumablesBalancingConfig, document, [&](GoodType type) {
        const Setting<int>* held = player.GetConsumables().GetGoodSetting(type);
        return held ? std::optional(held->GetValue()) : std::nullopt;
    });
}

// Adds gold for the piggy bank. Once the piggy bank is full, only a limited number of gifts still contains gold for it.
void BundleContents::AddPiggyGold(Bundle& bundle, UserDataBehaviour& player) {
    const auto store = DataFramework::Find<IStorePrices>();
    if (!store || !store->HasPrices()) return;
    const auto& piggyBank = player.GetProgress().GetConfiguration().ui.piggyBank;
    const int given = player.GetSettings().GetPiggyGiftsAfterFullGiven();
    const bool isFull = player.GetConsumables().GetPiggyBankGold() >= piggyBank.maxGoldPurchase;
    if (isFull && given >= piggyBank.piggyGiftsAfterFullCount) return;
    const auto& [low, high] = std::pair(bundle.randomizer.minPiggyGoldValue, bundle.randomizer.maxPiggyGoldValue);
    const int gold = Engine::Random::Range(low, high + 1);
    bundle.Set(GoodType::PiggyGold, gold);
    if (isFull && gold > 0) player.GetSettings().SetPiggyGiftsAfterFullGiven(given + 1);
}

}  // namespace Corvex
