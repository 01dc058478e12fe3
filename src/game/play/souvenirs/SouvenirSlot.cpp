#include "game/play/souvenirs/SouvenirSlot.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/content/WorldAssets.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

using Assertions::Assert;

REGISTER_COMPONENT(SouvenirSlot)

void SouvenirSlot::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, collected, progress);
}

void SouvenirSlot::OnCreate() {
    ASSERT_PRESENT(collected, progress);
}

// Shows how many copies of a souvenir the player has. If `increaseMode` is true, the bar already shows the new copy.
void SouvenirSlot::UpdateWithData(const SouvenirSlotData& data, bool increaseMode) {
    Assert::IsTrue(data.neededAmount > 0, "neededAmount > 0");
    amount = data.amount;
    needed = data.neededAmount;
    if (!increaseMode) progress->Init(needed, amount);
    if (data.collectableIndex) ShowPicture(*data.collectableIndex);
}

// The picture appears when the city's assets have been loaded.
void SouvenirSlot::ShowPicture(int souvenir) {
    GameConfigurationWrapper& configuration = GetConfiguration();
    RuntimeCityAddressable(configuration.GetSelectedCityName())
        .GetAssetsAsync([picture = collected, souvenir](const auto& assets) {
            if (picture) picture->SetSprite(assets->GetSouvenir(souvenir).collectedAsset);
        });
}

void SouvenirSlot::IncreaseAmount() {
    if (amount >= needed) return;
    progress->Increase();
    UpdateWithData({amount + 1, needed}, /*increaseMode=*/true);
}

}  // namespace Corvex
