#include "game/play/popups/PopupBuyBundles.h"

#include "engine/core/Log.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/buttons/RewardedAdButton.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/microevents/ActiveMicroEvents.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/IShop.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/GoodTypeExtensions.h"
#include "game/store/purchases/VirtualGoodsHandler.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsItemReceivedData;
using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;

REGISTER_COMPONENT(PopupBuyBundles)

namespace {

GameConfigBehaviour& GetConfig() { return *DataFramework::Get<GameConfigBehaviour>(); }

const Product* FindProduct(const Bundle& bundle) { return GetConfiguration().GetProductById(bundle.productId); }

// `idsByType` is a part of the configuration, which says for each kind of good which bundle the popup offers. Only returns bundles
// that have a product, and so a price.
std::optional<Bundle> FindBundle(const std::map<std::string, std::string>& idsByType, GoodType good) {
    const std::string type = Engine::ToName(good);
    const auto entry = idsByType.find(type);
    const std::string bundleId = entry != idsByType.end() ? entry->second : "";
    if (bundleId.empty()) return {};
    auto bundle = GetConfiguration().GetBundleById(bundleId);
    if (bundle && FindProduct(*bundle)) return bundle;
    Engine::Log::Warning("{}: the bundle {} or its product doesn't exist", type, bundleId);
    return {};
}

}  // namespace

bool PopupBuyBundles::UseBundlePurchasing() { return GetConfig().GetExperimentConfiguration().HasBundlePurchasingExperiment(); }

void PopupBuyBundles::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, bundleImage, bundleHeader, bundleDescription, bundleAmount, buyPriceText, adAmountText, buyButton, adButton,
                rewardedAdButton);
}

void PopupBuyBundles::OnCreate() {
    PopupBase::OnCreate();
    buyButton->clicked.Add(this, &PopupBuyBundles::OnBuyButtonPressed);
    adButton->clicked.Add(this, &PopupBuyBundles::OnAdButtonPressed);
}

// Only opens if there is something to buy, or to get for a video.
ErrorType PopupBuyBundles::CheckOpenConditions(const PopupData& newData) {
    const auto data = Expect<BuyBundlesData>(newData);
    const auto& popup = GetConfig().GetUI().productBundlePopup;
    const bool hasOffer = data && (FindBundle(popup.bundlesByType, data->selectedBundleType) ||
                                   FindBundle(popup.adsByType, data->selectedBundleType));
    return hasOffer ? ErrorType::None : ErrorType::Silent;
}

// Called when the popup opens for a booster that the player has run out of. They can buy several for gold, or watch a video to get
// a few. The configuration may lack one of these two offers.
void PopupBuyBundles::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<BuyBundlesData>(newData);   // not null, because CheckOpenConditions() has checked it
    isBought = false;
    selectedBundleType = data->selectedBundleType;
    const auto& popup = GetConfig().GetUI().productBundlePopup;
    const auto goldBundle = FindBundle(popup.bundlesByType, selectedBundleType);
    adBundle = FindBundle(popup.adsByType, selectedBundleType);
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();   // the player may want to watch a video soon

    const std::string key = "pu_buybundle_" + Engine::ToName(selectedBundleType);
    bundleHeader->SetText(Translate(key + "_header"));
    bundleDescription->SetText(Translate(key + "_description"));
    bundleImage->SetSprite(GoodAssets::GetIcon(selectedBundleType));
    const auto& mainBundle = goldBundle ? goldBundle : adBundle;
    if (mainBundle) bundleAmount->SetText(fmt::format("x{}", (*mainBundle)[selectedBundleType]));

    buyButton->GetObject().SetActive(goldBundle.has_value());
    offer.reset();
    if (goldBundle) {
        const Product& product = *FindProduct(*goldBundle);   // FindBundle() has checked that it exists
        const int price = ActiveMicroEvents::GetPrice(*goldBundle, product.price);   // an event may reduce it
        offer = {*goldBundle, price};
        buyPriceText->SetText(Extension::StringExtensions::AsGoldCoinString(price, /*inFront=*/true));
    }

    adButton->GetObject().SetActive(adBundle.has_value());
    if (adBundle) adAmountText->SetText(Translate("pu_buybundle_AdAmount_info", (*adBundle)[selectedBundleType]));
}

// If the player doesn't have enough gold, the shop opens instead, and this popup stays open.
void PopupBuyBundles::OnBuyButtonPressed() {
    if (isBought) return;   // the popup is already closing
    isBought = DataFramework::Get<VirtualGoodsHandler>()->BuyOrShowShop(
        *offer, ItemReceivedReason::BuyBundle, GoodTypeExtensions::ToPopupShopReason(selectedBundleType));
    if (isBought) ClosePopup();
}

// Shows a video, and grants the bundle for it. The popup stays open, because the player may want to watch another video.
void PopupBuyBundles::OnAdButtonPressed() {
    rewardedAdButton->StartAd(RewardedVideoType::FreeProduct, [bundle = *adBundle]() mutable {
        const AnalyticsItemReceivedData record(ItemAction::AdsBonus, ItemReceivedReason::RewardedAd,
                                               ItemReceivedReasonGroup::RewardedAd);
        GetPlayer().GetConsumables().UpdateVirtualGoods(record, &bundle);
    });
}

}  // namespace Corvex::Zuzivaz
