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
    LIST_FIELDS(fields, icon, claimedObject);
}

// Shows the picture of a souvenir that the player can get in a level. SetClaimed() decides whether there is a mark on it.
void CollectableIndicator::UpdateIndicator(const SouvenirAssets& souvenirAsset) {
    const Engine::SpriteRef& picture = souvenirAsset.collectedAsset;
    Assertions::Assert::IsNotNull(picture, "sprite != null");   // only logs a missing file
    icon->SetSprite(picture);
    icon->GetObject().SetActive(picture != nullptr);
    // The angle of the mark is slightly different each time, as if somebody had stamped it there.
    claimedObject->GetTransform().SetLocalEuler({0, 0, Engine::Random::Range(-4.2f, 4.2f)});
}

void CollectableIndicators::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, indicatorTemplate); }

// Called when the popup before a level opens. Shows the souvenirs that the player can get in this level, in a row. Those that they
// already have are marked.
void CollectableIndicators::UpdateCollectables(const std::vector<int>& obtainableCollectables) {
    for (const auto& indicator : currentIndicators) indicator->GetObject().Destroy();
    currentIndicators.clear();
    if (obtainableCollectables.empty()) return;

    WorldSetting& world = GetPlayer().GetProgress().GetWorld(GetConfiguration().GetSelectedCityId());
    for (const int souvenir : obtainableCollectables) {
        Engine::SceneObject& copy = Engine::SceneObject::Instantiate(indicatorTemplate->GetObject(), &GetTransform());
        const auto indicator = copy.GetComponent<CollectableIndicator>();
        indicator->SetClaimed(world.GetCollection().GetCollectables()[souvenir].GetClaimed());
        copy.GetTransform().SetAnchoredPosition({DistanceBetweenItems * static_cast<float>(currentIndicators.size()), 0});
        currentIndicators.push_back(indicator);
    }
    GetTransform().SetWidth(static_cast<float>(obtainableCollectables.size() - 1) * DistanceBetweenItems);
    ShowPictures(obtainableCollectables);
}

// Shows the pictures of the souvenirs in the row. They belong to the city's assets, which may still have to be loaded.
void CollectableIndicators::ShowPictures(const std::vector<int>& souvenirs) {
    const auto show = [indicators = currentIndicators, souvenirs](const std::shared_ptr<const WorldAssets>& assets) {
        for (std::size_t i = 0; i < indicators.size(); ++i) {
            if (indicators[i]) indicators[i]->UpdateIndicator(assets->GetSouvenir(souvenirs[i]));
        }
    };
    const RuntimeCityAddressable city(GetConfiguration().GetSelectedCityName());
    const auto loadedAssets = DataFramework::Get<AddressableManager>()->FindLoaded<WorldAssets>(city.GetCityAssetsAssetAddress());
    if (loadedAssets) {
        show(loadedAssets);   // at once; GetAssetsAsync() would call show() in a later frame
        city.GetAssetsAsync(/*callback=*/nullptr);   // keeps the assets in memory
    } else {
        city.GetAssetsAsync(show);
    }
}

}  // namespace Corvex::Zuzivaz
