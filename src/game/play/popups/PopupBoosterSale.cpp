#include "game/play/popups/PopupBoosterSale.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/store/GoodTypeExtensions.h"
#include "game/store/VirtualGoodsHandler.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Zuzivaz {

using Extension::StringExtensions;

REGISTER_COMPONENT(PopupBoosterSale)

void PopupBoosterSale::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    fields("headerText", headerText);
    fields("descriptionText", descriptionText);
    fields("amountText", amountText);
    fields("priceText", priceText);
    fields("goodImage", goodImage);
    fields("buyButton", buyButton);
}

void PopupBoosterSale::OnCreate() {
    PopupBase::OnCreate();
    buyButton->clicked.Add(this, &PopupBoosterSale::OnClickBuyButton);
}

void PopupBoosterSale::UpdatePopup(const PopupData& newData) {
    buyButtonClicked = false;
    puData = Expect<PopupBoosterSaleData>(newData);
    if (!puData) return;
    auto& configuration = *DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    powerUpBundle = configuration.GetBundleById(puData->boosterBundleId);
    const Product* product = powerUpBundle ? configuration.GetProductById(powerUpBundle->productId) : nullptr;
    if (!product) return ClosePU();

    const std::string key = "pu_buybundle_" + Engine::ToName(puData->selectedBundleType);
    headerText->SetText(Translate(key + "_header"));
    descriptionText->SetText(Translate(key + "_description"));
    goodImage->SetSprite(GoodAssets::GetIcon(puData->selectedBundleType));
    amountText->SetText(fmt::format("x{}", (*powerUpBundle)[puData->selectedBundleType]));
    priceText->SetText(StringExtensions::AsGoldCoinString(product->price.gold, true));

    // There is no shop for gold yet.
    const int gold = DataFramework::Get<UserDataBehaviour>()->GetConsumables().GetGold();
    buyButton->SetInteractable(gold >= product->price.gold);
}

void PopupBoosterSale::OnClickBuyButton() {
    if (!powerUpBundle || std::exchange(buyButtonClicked, true)) return;
    VirtualGoodsHandler::Terms terms;
    if (puData->watermarksInLevel >= 1) terms.watermarksInLevel = puData->watermarksInLevel;
    const auto response = DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(
        *powerUpBundle, AnalyticsDataDispatching::ItemReceivedReason::BuyPowerUp, terms);
    if (response == VirtualGoodsHandler::ConsumeVirtualGoodResponseType::Successful) return Finish(true);

    buyButtonClicked = false;
    const auto reason = GoodTypeExtensions::ToPopupShopReason(puData->selectedBundleType);
    CommandLibrary::Commands::RunOn(OpenShopWithWiggleAnimation(reason, {}), *this);
}

void PopupBoosterSale::ClosePU(int) { Finish(false); }

void PopupBoosterSale::Finish(bool isBought) {
    PopupBase::ClosePU();
    if (const auto data = std::exchange(puData, nullptr); data && data->onFinish) data->onFinish(isBought);
}

}  // namespace Corvex::Zuzivaz
