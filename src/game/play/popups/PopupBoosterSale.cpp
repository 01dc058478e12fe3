#include "game/play/popups/PopupBoosterSale.h"

#include <algorithm>

#include "engine/graphics/Camera.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/RenderLayers.h"
#include "engine/ui/Button.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IBannerAdIntegration.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/microevents/ActiveMicroEvents.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/play/hud/PowerUpBase.h"
#include "game/play/popups/entry/InterfaceBoost.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/BoosterSaleSetting.h"
#include "game/state/events/BoostersQuickSalesSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/GoodTypeExtensions.h"
#include "game/store/purchases/VirtualGoodsHandler.h"
#include "game/widgets/items/GoodAssets.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;
using Extension::StringExtensions;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupBoosterSale)

namespace {

constexpr float RegularPopupHeight = 476;
constexpr float SalePopupHeight = 530;
constexpr double delayBetweenItems = 0.1;   // in seconds
constexpr double flightDuration = 0.6;
constexpr double DelayBeforeAction = 0.4;

// During the event BoosterSale, other bundles are sold. These are the fields of the event that contain the bundle and the texts for
// one good.
struct SaleFields {
    GoodType good;
    std::string BoosterSale::*bundleId;
    std::string BoosterSale::*header;
    std::string BoosterSale::*description;
};
constexpr SaleFields saleFields[] = {
    {GoodType::PowerUpBomb, &BoosterSale::bombBundleId, &BoosterSale::bombHeaderLoc, &BoosterSale::bombDesLoc},
    {GoodType::PowerUpHint, &BoosterSale::hintBundleId, &BoosterSale::hintHeaderLoc, &BoosterSale::hintDesLoc},
    {GoodType::PowerUpShuffle, &BoosterSale::shuffleBundleId, &BoosterSale::shuffleHeaderLoc, &BoosterSale::shuffleDesLoc},
    {GoodType::PowerUpUndo, &BoosterSale::undoBundleId, &BoosterSale::undoHeaderLoc, &BoosterSale::undoDesLoc},
    {GoodType::PowerUpDart, &BoosterSale::dartBundleId, &BoosterSale::dartHeaderLoc, &BoosterSale::dartDesLoc},
    {GoodType::BoostHighlight, &BoosterSale::hightlightBundleId, &BoosterSale::hightlightHeaderLoc, &BoosterSale::hightlightDesLoc},
    {GoodType::BoostBombs, &BoosterSale::plbBombBundleId, &BoosterSale::plbBombHeaderLoc, &BoosterSale::plbBombDesLoc},
    {GoodType::BoostScore, &BoosterSale::scoreBundleId, &BoosterSale::scoreHeaderLoc, &BoosterSale::scoreDesLoc},
    {GoodType::BoostBunny, &BoosterSale::dogBundleId, &BoosterSale::dogHeaderLoc, &BoosterSale::dogDesLoc},
};

const SaleFields* FindFields(GoodType good) {
    const auto found = std::ranges::find(saleFields, good, &SaleFields::good);
    return found != std::end(saleFields) ? &*found : nullptr;
}

// The button that the bought goods fly to. It may be destroyed before they arrive.
struct Target {
    Handle<PowerUpBase> powerUp;
    Handle<InterfaceBoost> booster;

    // Returns the button's position in the view of the popup camera. Boosters are part of a popup, so they are already in this
    // view. Power-ups usually belong to the level, which has its own camera.
    std::optional<Engine::Vector3> GetPosition() const {
        if (booster) return booster->GetTransform().GetPosition();
        const auto levelCamera = Engine::Camera::GetMain();
        if (!powerUp || !levelCamera) return {};
        const Engine::Vector3 position = powerUp->GetTransform().GetPosition();
        const bool isInPopupView = powerUp->GetObject().GetLayer() == Engine::GetRenderLayer("Popups");
        if (isInPopupView) return position;
        return PopupManager::GetInstance().GetPopupCamera()->ScreenToWorld(levelCamera->WorldToScreen(position));
    }
};

// The button doesn't count the item until it arrives, because `hiddenItem` exists until then.
CommandEnumerator Fly(Handle<Engine::SceneObject> item, Engine::Vector3 end, CommandLibrary::Token hiddenItem) {
    co_yield Commands::MoveTo(*item, end, flightDuration, Ease::InOutSin());
    item->Destroy();
}

}  // namespace

void PopupBoosterSale::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, headerText, descriptionText, amountText, priceText, oldPriceText, goodImage, buyButton, popupPanel,
             salePanel, flyObject);
}

void PopupBoosterSale::OnCreate() {
    PopupBase::OnCreate();
    buyButton->clicked.Add(this, &PopupBoosterSale::OnClickBuyButton);
}

// Returns the bundle that is sold instead of the usual one while the event BoosterSale is running.
std::string PopupBoosterSale::GetBundleIdOnSale(GoodType good) {
    const auto& setting = GetPlayer().GetProgress().GetEvent<BoosterSaleSetting>();
    const BoosterSale* event = setting.IsActive() ? setting.GetCurrentConfig() : nullptr;
    const SaleFields* fields = FindFields(good);   // the event's fields for this good
    return event && fields ? event->*fields->bundleId : std::string();
}

// Returns what the popup sells, and the keys of its texts. The caller can choose a bundle. Otherwise, the event BoosterSale
// decides, and has its own texts. Returns an empty value if the configuration is incomplete.
std::optional<PopupBoosterSale::Sale> PopupBoosterSale::FindSale(const PopupBoosterSaleData& data) {
    const std::string key = "pu_buybundle_" + Engine::ToName(data.selectedBundleType);
    std::string id = data.boosterBundleId, header = key + "_header";
    const bool hasNewDescription = data.selectedBundleType == GoodType::BoostBombs;   // the only good with a second version
    std::string description = key + (hasNewDescription ? "_description_v2" : "_description");
    const SaleFields* fields = FindFields(data.selectedBundleType);   // the event's fields for this good
    const BoosterSale* event = GetPlayer().GetProgress().GetEvent<BoosterSaleSetting>().GetCurrentConfig();
    const bool isChosenByCaller = !id.empty();
    if (!isChosenByCaller && event && fields) {
        id = event->*fields->bundleId;
        header = event->*fields->header;
        description = event->*fields->description;
    }

    GameConfigurationWrapper& configuration = GetConfiguration();
    auto bundle = id.empty() ? std::nullopt : configuration.GetBundleById(id);
    const Product* product = bundle ? configuration.GetProductById(bundle->productId) : nullptr;
    const bool isComplete = product && !bundle->goods.empty() && !header.empty() && !description.empty();
    Assertions::Assert::IsTrue(
        isComplete, fmt::format("BoosterSale doesn't get bundleId:{} des:{} header:{}", id, description, header));
    if (!isComplete) return {};
    return Sale{std::move(*bundle), product, header, description};
}

bool PopupBoosterSale::IsQuickSale(const PopupBoosterSaleData& data, const Product& product) {
    const auto& sales = GetPlayer().GetProgress().GetEvent<BoostersQuickSalesSetting>();
    return data.powerUpButton && product.price.discountedGold > 0 && sales.IsSaleActive(data.powerUpButton->GetType());
}

ErrorType PopupBoosterSale::CheckOpenConditions(const PopupData& data) {
    puData = Expect<PopupBoosterSaleData>(data);
    return puData && FindSale(*puData) ? ErrorType::None : ErrorType::Silent;
}

// Shows what the popup sells. If the price is reduced at the moment, also shows the usual price.
void PopupBoosterSale::UpdatePopup(const PopupData&) {
    const auto sale = FindSale(*puData);
    // The configuration may have changed since CheckOpenConditions().
    if (!sale) throw std::runtime_error("no bundle to sell for " + Engine::ToName(puData->selectedBundleType));
    isBought = false;
    DataFramework::Get<Ads::IAdProvider>()->GetBanner().Hide();
    // In a quick sale, an event, some power-ups are cheaper for a short time.
    const int price = ActiveMicroEvents::GetPrice(sale->bundle, sale->product->price, IsQuickSale(*puData, *sale->product));
    offer = {sale->bundle, price};
    const int fullPrice = sale->product->price.gold;
    const bool isCheaper = price < fullPrice;

    const auto [good, count] = *sale->bundle.goods.begin();
    headerText->SetText(Translate(sale->header));
    descriptionText->SetText(Translate(sale->description));
    goodImage->SetSprite(GoodAssets::GetIcon(good));
    amountText->SetText(fmt::format("x{}", count));
    priceText->SetText(StringExtensions::AsGoldCoinString(price, /*inFront=*/true));
    oldPriceText->SetText(StringExtensions::AsGoldCoinString(fullPrice, /*inFront=*/true));
    salePanel->SetActive(isCheaper);
    popupPanel->SetHeight(isCheaper ? SalePopupHeight : RegularPopupHeight);
}

// If the player doesn't have enough gold, the shop opens instead, and they can try again later. Analytics also get the number of
// fireflies ("watermarks") that the player has collected in the level.
void PopupBoosterSale::OnClickBuyButton() {
    if (!offer || isBought) return;   // after a purchase, the popup is still open for a moment
    isBought = true;                  // ignores further taps while the purchase is running
    isBought = DataFramework::Get<VirtualGoodsHandler>()->BuyOrShowShop(
        *offer, AnalyticsDataDispatching::ItemReceivedReason::BuyPowerUp,
        GoodTypeExtensions::ToPopupShopReason(puData->selectedBundleType), /*afterShop=*/{}, puData->watermarksInLevel);
    if (isBought) Commands::RunOn(Deliver(), PopupManager::GetInstance());   // continues after this popup has closed
}

// Lets the bought goods fly to the button, closes the popup, and waits until they have arrived. Only then does the button count
// them, although the player already owns them. PopupManager runs this command, so it doesn't end together with the popup.
CommandEnumerator PopupBoosterSale::Deliver() {
    const auto data = std::exchange(puData, nullptr);   // otherwise, ReturnToPool() would report that nothing was bought
    const auto [good, count] = *offer->bundle.goods.begin();
    const Target target{data->powerUpButton, data->boosterButton};
    std::vector<CommandLibrary::Token> hiddenItems;   // while such a token exists, the button counts one item less
    for (int i = 0; i < count; ++i) hiddenItems.push_back(GetPlayer().GetConsumables().HideFromCounters(good, 1));
    PopupManager& popups = PopupManager::GetInstance();

    for (int i = 0; i < count; ++i) {
        const auto buttonPosition = target.GetPosition();
        if (!buttonPosition) break;   // the button doesn't exist any more
        Engine::SceneObject& copy = Engine::SceneObject::Instantiate(*flyObject, &popups.GetPopupParent());
        copy.GetComponentInChildren<Engine::Image>(true)->SetSprite(GoodAssets::GetIcon(good));
        copy.GetTransform().SetPosition(goodImage->GetTransform().GetPosition());
        copy.SetActive(true);
        Commands::RunOn(Fly(copy, *buttonPosition, std::move(hiddenItems[i])), popups);
        co_yield Commands::WaitForSeconds(delayBetweenItems);
    }
    Close();
    co_yield Commands::WaitForSeconds(flightDuration + DelayBeforeAction);   // until the last item has arrived
    if (data->onFinish) data->onFinish(/*isBought=*/true);
}

void PopupBoosterSale::ClosePopup() {
    if (!puData) return;   // after a purchase, the popup closes by itself
    Close();
    EndWithoutPurchase();
}

// Called whenever the popup ends, even if it never opened, or if another popup has closed it.
void PopupBoosterSale::ReturnToPool() {
    PopupBase::ReturnToPool();
    EndWithoutPurchase();
}

void PopupBoosterSale::EndWithoutPurchase() {
    const auto data = std::exchange(puData, nullptr);   // so that onFinish isn't called again
    if (data && data->onFinish) data->onFinish(/*isBought=*/false);
}

}  // namespace Corvex::Zuzivaz
