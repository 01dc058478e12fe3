#include "game/play/popups/entry/CollectableIndicators.h"

#include "engine/core/Random.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/WorldAssets.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(CollectableIndicator)
REGISTER_COMPONENT(CollectableIndicators)

void CollectableIndicator::Describe(Engine::Fields& fields) {
    AUTHORED(fields, icon, claimedObject);
}

void CollectableIndicator::UpdateIndicator(const SouvenirAssets& souvenirAsset) {
    Assertions::Assert::IsNotNull(souvenirAsset.collectedAsset, "sprite != null");
    icon->SetSprite(souvenirAsset.collectedAsset);
    icon->GetObject().SetActive(souvenirAsset.collectedAsset != nullptr);   // the assertion only logs a missing file
    // The angle is slightly different each time, like that of a stamp.
    claimedObject->GetTransform().SetLocalEuler({0, 0, Engine::Random::Range(-4.2f, 4.2f)});
}

void CollectableIndicators::Describe(Engine::Fields& fields) { AUTHORED(fields, indicatorTemplate); }

// Replaces the row. Its pictures appear when the city's assets have been loaded.
void CollectableIndicators::UpdateCollectables(const std::vector<int>& obtainableCollectables) {
    for (const auto& indicator : currentIndicators) indicator->GetObject().Destroy();
    currentIndicators.clear();
    if (obtainableCollectables.empty()) return;

    GameConfigurationWrapper& configuration = GetConfiguration();
    WorldSetting& world = GetPlayer().GetProgress().GetWorld(configuration.GetSelectedCityId());
    for (const int souvenir : obtainableCollectables) {
        Engine::SceneObject& copy = Engine::SceneObject::Instantiate(indicatorTemplate->GetObject(), &GetTransform());
        const auto indicator = copy.GetComponent<CollectableIndicator>();
        indicator->SetClaimed(world.GetCollection().GetCollectables()[souvenir].GetClaimed());
        copy.GetTransform().SetAnchoredPosition({DistanceBetweenItems * static_cast<float>(currentIndicators.size()), 0});
        currentIndicators.push_back(indicator);
    }
    GetTransform().SetWidth(static_cast<float>(obtainableCollectables.size() - 1) * DistanceBetweenItems);

    ContentLoaded<WorldAssets> showPictures = [indicators = currentIndicators, obtainableCollectables](const auto& assets) {
        for (std::size_t i = 0; i < indicators.size(); ++i) {
            if (indicators[i]) indicators[i]->UpdateIndicator(assets->GetSouvenir(obtainableCollectables[i]));
        }
    };
    // If the assets are already loaded, show the pictures at once. GetAssetsAsync() would only do that in a later frame.
    const RuntimeCityAddressable city(configuration.GetSelectedCityName());
    const auto assets = DataFramework::Get<AddressableManager>()->FindLoaded<WorldAssets>(city.GetCityAssetsAssetAddress());
    if (assets) {
        showPictures(assets);
        showPictures = nullptr;   // mustn't run again below
    }
    city.GetAssetsAsync(std::move(showPictures));   // keeps the assets in memory, even if they were already loaded
}

}  // namespace Corvex::Zuzivaz
