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
#include "game/popups/rewards/GoodsFlight.h"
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

// What the popup sells, and how it describes that.
struct SaleTerms {
    std::string bundleId;
    std::string header, description;   // keys of translated texts
};

// Returns the texts for a bundle that doesn't come from the event BoosterSale.
SaleTerms GetUsualTerms(GoodType good, const std::string& bundleId) {
    const std::string key = "pu_buybundle_" + Engine::ToName(good);
    const bool hasNewDescription = good == GoodType::BoostBombs;   // the only good whose text has a second version
    return {bundleId, key + "_header", key + (hasNewDescription ? "_description_v2" : "_description")};
}

// Returns what the event BoosterSale says about this good, or an empty value if the event isn't running.
std::optional<SaleTerms> FindEventTerms(GoodType good) {
    const BoosterSale* event = GetPlayer().GetProgress().GetEvent<BoosterSaleSetting>().GetCurrentConfig();
    const SaleFields* fields = FindFields(good);   // the event has three fields for each good, such as `bombBundleId`
    if (!event || !fields) return {};
    return SaleTerms{event->*fields->bundleId, event->*fields->header, event->*fields->description};
}

// The button that the bought goods fly to: that of a power-up, or of a booster. The button may be destroyed before they arrive.
struct Target {
    Handle<PowerUpBase> powerUp;
    Handle<InterfaceBoost> booster;

    // Returns where the bought goods fly to, or an empty value if the button doesn't exist any more. The goods are drawn by the
    // popups' camera. The button of a power-up is usually drawn by the level's camera, so its position has to be converted.
    std::optional<Engine::Vector3> GetPosition() const {
        if (booster) return booster->GetTransform().GetPosition();   // boosters are in a popup, too
        const auto levelCamera = Engine::Camera::GetMain();
        if (!powerUp || !levelCamera) return {};
        const Engine::Vector3 position = powerUp->GetTransform().GetPosition();
        const bool isDrawnLikePopups = powerUp->GetObject().GetLayer() == Engine::GetRenderLayer("Popups");
        if (isDrawnLikePopups) return position;
        const auto positionOnScreen = levelCamera->WorldToScreen(position);
        return PopupManager::GetInstance().GetPopupCamera()->ScreenToWorld(positionOnScreen);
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
    LIST_FIELDS(fields, headerText, descriptionText, amountText, priceText, oldPriceText, goodImage, buyButton, popupPanel,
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

// Returns the bundle that the popup sells, and the texts that describe it. Both come from the event BoosterSale, unless the caller
// has chosen a bundle. Returns an empty value if the configuration is incomplete: the popup doesn't open then.
std::optional<PopupBoosterSale::Sale> PopupBoosterSale::FindSale(const PopupBoosterSaleData& data) {
    SaleTerms terms = GetUsualTerms(data.selectedBundleType, data.boosterBundleId);
    const bool isChosenByCaller = !terms.bundleId.empty();
    if (!isChosenByCaller) terms = FindEventTerms(data.selectedBundleType).value_or(terms);

    GameConfigurationWrapper& configuration = GetConfiguration();
    auto bundle = terms.bundleId.empty() ? std::nullopt : configuration.GetBundleById(terms.bundleId);
    const Product* product = bundle ? configuration.GetProductById(bundle->productId) : nullptr;   // contains the price
    const bool isComplete = product && !bundle->goods.empty() && !terms.header.empty() && !terms.description.empty();
    Assertions::Assert::IsTrue(isComplete, fmt::format("BoosterSale doesn't get bundleId:{} des:{} header:{}", terms.bundleId,
                                                       terms.description, terms.header));
    if (!isComplete) return {};
    return Sale{std::move(*bundle), product, terms.header, terms.description};
}

bool PopupBoosterSale::IsQuickSale(const PopupBoosterSaleData& data, const Product& product) {
    const auto& sales = GetPlayer().GetProgress().GetEvent<BoostersQuickSalesSetting>();
    return data.powerUpButton && product.price.discountedGold > 0 && sales.IsSaleActive(data.powerUpButton->GetType());
}

ErrorType PopupBoosterSale::CheckOpenConditions(const PopupData& data) {
    puData = Expect<PopupBoosterSaleData>(data);
    return puData && FindSale(*puData) ? ErrorType::None : ErrorType::Silent;
}

// Called when the popup opens. Players see it if they tap a power-up or booster that they have run out of. It shows what they can
// buy, for example three bombs. If the price is reduced at the moment, it also shows the usual price.
void PopupBoosterSale::UpdatePopup(const PopupData&) {
    const auto sale = FindSale(*puData);   // CheckOpenConditions() has set `puData`
    // The configuration may have changed since CheckOpenConditions().
    if (!sale) throw std::runtime_error("no bundle to sell for " + Engine::ToName(puData->selectedBundleType));
    isBought = false;
    stockAtStart = GetStock();
    DataFramework::Get<Ads::IAdProvider>()->GetBanner().Hide();
    const bool isQuickSale = IsQuickSale(*puData, *sale->product);   // an event in which some power-ups are cheaper
    const int price = ActiveMicroEvents::GetPrice(sale->bundle, sale->product->price, isQuickSale);
    offer = {sale->bundle, price};
    const int fullPrice = sale->product->price.gold;
    const bool isCheaper = price < fullPrice;

    const auto [good, count] = *sale->bundle.goods.begin();   // the popup only sells one kind of good
    headerText->SetText(Translate(sale->header));
    descriptionText->SetText(Translate(sale->description));
    goodImage->SetSprite(GoodAssets::GetIcon(good));
    amountText->SetText(fmt::format("x{}", count));
    priceText->SetText(StringExtensions::AsGoldCoinString(price, /*inFront=*/true));
    oldPriceText->SetText(StringExtensions::AsGoldCoinString(fullPrice, /*inFront=*/true));
    salePanel->SetActive(isCheaper);
    popupPanel->SetHeight(isCheaper ? SalePopupHeight : RegularPopupHeight);
}

// Buys the power-ups or boosters that the popup offers. If the player doesn't have enough gold, the shop opens on top of this
// popup, and they can try again later.
void PopupBoosterSale::OnClickBuyButton() {
    if (HasGoodsFromShop()) return ClosePopup();
    if (!offer || isBought) return;   // after a purchase, the popup is still open for a moment
    isBought = true;                  // ignores further taps while the purchase is running
    const PopupShopReason shopReason = GoodTypeExtensions::ToPopupShopReason(puData->selectedBundleType);
    const int fireflies = puData->watermarksInLevel;   // how many the player can collect in this level; only for analytics
    isBought = DataFramework::Get<VirtualGoodsHandler>()->BuyOrShowShop(
        *offer, AnalyticsDataDispatching::ItemReceivedReason::BuyPowerUp, shopReason, /*afterShop=*/{}, fireflies);
    if (isBought) Commands::RunOn(Deliver(), PopupManager::GetInstance());   // continues after this popup has closed
}

int PopupBoosterSale::GetStock() const {
    const auto* setting = GetPlayer().GetConsumables().GetGoodSetting(puData->selectedBundleType);   // null if it isn't counted
    return setting ? setting->GetValue() : 0;
}

// The shop can open on top of this popup. True if the player has bought a pack there that contains what this popup sells.
bool PopupBoosterSale::HasGoodsFromShop() const { return puData && !isBought && GetStock() > stockAtStart; }

// Closes the popup if the player doesn't need it any more.
void PopupBoosterSale::OnUpdate() {
    const bool isBehindOtherPopup = PopupManager::GetInstance().GetCurrentPopup().Get() != this;
    const bool isGoldArriving = GoodsFlight::IsWatched();   // the gold of the pack flies to the counter above this popup
    if (!isBehindOtherPopup && !isGoldArriving && HasGoodsFromShop()) ClosePopup();
}

// The player has bought power-ups or boosters, and already owns them. This lets them fly one after another from the popup to the
// button with which the player uses them. The popup closes when the last one has started. PopupManager runs this command, so it
// doesn't end together with the popup.
CommandEnumerator PopupBoosterSale::Deliver() {
    const auto data = std::exchange(puData, nullptr);   // otherwise, ReturnToPool() would report that nothing was bought
    if (data->boosterButton) data->boosterButton->Select();
    const auto [good, count] = *offer->bundle.goods.begin();   // the popup only sells one kind of good
    const Target target{data->powerUpButton, data->boosterButton};
    // The button mustn't count an item before it arrives. While such a token exists, the button counts one item less.
    std::vector<CommandLibrary::Token> hiddenItems;
    for (int i = 0; i < count; ++i) hiddenItems.push_back(GetPlayer().GetConsumables().HideFromCounters(good, 1));

    for (int i = 0; i < count; ++i) {
        const auto buttonPosition = target.GetPosition();
        if (!buttonPosition) break;   // the button doesn't exist any more
        Engine::SceneObject& item = CreateFlyingItem(good);
        Commands::RunOn(Fly(item, *buttonPosition, std::move(hiddenItems[i])), PopupManager::GetInstance());
        co_yield Commands::WaitForSeconds(delayBetweenItems);
    }
    Close();
    co_yield Commands::WaitForSeconds(flightDuration + DelayBeforeAction);   // until the last item has arrived
    if (data->onFinish) data->onFinish(/*isBought=*/true);
}

// Returns a new picture of a bought item, which covers the picture in the popup. It isn't a part of the popup, so that it can fly
// on after the popup has closed.
Engine::SceneObject& PopupBoosterSale::CreateFlyingItem(GoodType good) const {
    Engine::SceneObject& item = Engine::SceneObject::Instantiate(*flyObject, &PopupManager::GetInstance().GetPopupParent());
    item.GetComponentInChildren<Engine::Image>(/*withInactive=*/true)->SetSprite(GoodAssets::GetIcon(good));
    item.GetTransform().SetPosition(goodImage->GetTransform().GetPosition());
    item.SetActive(true);
    return item;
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
    // A booster from the shop is selected for the level, as if the player had bought it here. But a power-up isn't used at once.
    if (HasGoodsFromShop() && puData->boosterButton) puData->boosterButton->Select();
    const auto data = std::exchange(puData, nullptr);   // so that onFinish isn't called again
    if (data && data->onFinish) data->onFinish(/*isBought=*/false);
}

}  // namespace Corvex::Zuzivaz
