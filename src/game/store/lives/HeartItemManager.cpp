#include "game/store/lives/HeartItemManager.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/PopupAskFriends.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/lives/FreeHeartAdManager.h"
#include "game/store/page/ShopItemContainerView.h"
#include "game/store/page/ShopItemView.h"
#include "game/store/purchases/GoldOffer.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/ProductMetadataExtension.h"
#include "game/store/purchases/StorePurchase.h"
#include "game/store/purchases/VirtualGoodsHandler.h"

namespace Corvex::Zuzivaz {

using Assertions::Assert;
using Engine::SceneObject;
using Engine::Sprite;
using Popup::PopupManager;
using ProductType = UserInterface::ProductType;
using namespace Purchasable;

REGISTER_COMPONENT(HeartItemManager)

namespace {

GameConfigBehaviour& GetConfig() { return *DataFramework::Get<GameConfigBehaviour>(); }

void ShowToast(const std::string& text) { PopupManager::GetInstance().ShowToast(text); }

}  // namespace

// --- Products

std::optional<HeartItemManager::Entry> HeartItemManager::GetHeartRefillProduct() {
    return GetConfig().GetUI().shopPopup.GetProductByType(ProductType::RefillHeart);
}

std::optional<HeartItemManager::Entry> HeartItemManager::GetAdditionalHeartProduct() {
    return GetConfig().GetUI().shopPopup.GetProductByType(ProductType::ExtraHeart);
}

// Returns what the player buys to get all of their lives back.
std::optional<Bundle> HeartItemManager::GetHeartRefillBundle() {
    const auto entry = GetHeartRefillProduct();
    const auto bundle = entry ? entry->GetBundle() : std::nullopt;
    ASSERT_PRESENT(bundle);
    if (bundle) Assert::IsTrue((*bundle)[GoodType::Heart] > 0, "bundle[GoodType.Heart] > 0");
    return bundle;
}

// Returns a bundle that makes lives unlimited for some time, or nothing if the configuration doesn't contain it.
std::optional<Bundle> HeartItemManager::GetUnlimitedHeartBundle(const std::string& bundleId) {
    const auto product = GetConfiguration().GetBundleById(bundleId);
    Assert::IsNotNull(product, "product != null");   // logs an error
    if (!product) return {};
    const Bundle& bundle = *product;
    Assert::IsTrue(bundle[GoodType::UnlimitedHeart] > 0, "bundle[GoodType.UnlimitedHeart] > 0");
    return bundle;
}

std::string HeartItemManager::GetRefillingTime() {
    const int seconds = std::max(static_cast<int>(GetPlayer().GetConsumables().GetNextHeartInSeconds()), 0);
    return fmt::format("{:02}:{:02}", seconds / 60, seconds % 60);
}

bool HeartItemManager::IsOffered(const Entry& entry) {
    switch (entry.productType) {
        case ProductType::ExtraHeart: return !GetPlayer().GetConsumables().HasFirstAdditionalHeart();   // only sold once
        case ProductType::FreeHeart: return GetConfig().GetAdsConfiguration().HasAnyRewardedAdId();
        case ProductType::AskAFriendHeart:
        case ProductType::Heart:
        case ProductType::RefillHeart:
        case ProductType::UnlimitedHeart: return true;
        default: return false;
    }
}

// --- Shop items

void HeartItemManager::Describe(Engine::Fields& fields) {
    AUTHORED(fields, purchase, adBehaviour, containerTemplate, heartTemplate, extraHeartTemplate, heartBarTemplate,
             friendsTemplate);
}

// Adds an item for lives to a section of the shop.
void HeartItemManager::CreateItem(const Entry& entry, Container& container) {
    if (entry.productType == ProductType::AskAFriendHeart) return AddFriends(entry, container);
    const auto bundle = entry.GetBundle();
    if (!bundle) return;   // the configuration lacks the goods
    if (entry.productType == ProductType::ExtraHeart) AddExtraHeart(entry, *bundle, container);
    else if (entry.productType == ProductType::FreeHeart) AddFreeHeart(entry, *bundle, container);
    else AddHearts(entry, *bundle, container);
}

// Sells an additional life for money. The player keeps it forever: their lives then refill up to a higher maximum.
void HeartItemManager::AddExtraHeart(const Entry& entry, const Bundle& bundle, Container& container) {
    const auto price = DataFramework::Get<IAPHandler>()->GetProductMeta(bundle.productId);
    if (!price) return;
    const int newMaximum = GetPlayer().GetConsumables().GetMaxHearts() + 1;
    ShopItemBarView& item = SceneObject::Instantiate(extraHeartTemplate, &container.GetContainer());
    item.SetView(Sprite::Find("shop/extra_life"), fmt::to_string(newMaximum),
                 ProductMetadataExtension::GetUserLocalizedPriceString(*price));
    item.SetTexts(Translate(entry.tagLocId), Translate("max_heart_message", newMaximum));
    item.InjectAction([this, id = bundle.id] { purchase->BuyProduct(id); });
}

// Offers a life for watching a video.
void HeartItemManager::AddFreeHeart(const Entry& entry, const Bundle& bundle, Container& container) {
    ShopItemBarView& item = SceneObject::Instantiate(heartBarTemplate, &container.GetContainer());
    item.SetView(Sprite::Find("shop/heart"), fmt::format("+{}", bundle[GoodType::Heart]), /*price=*/"");
    item.SetTexts(Translate(entry.tagLocId), /*newMessage=*/"");
    adBehaviour->OfferVideo(item, bundle);   // writes the message, and starts the video when the player taps the item
}

// Lets the player ask their friends for lives. While the player has all lives, the item looks locked, but they can still tap it. A
// text then says why it is locked.
void HeartItemManager::AddFriends(const Entry& entry, Container& container) const {
    ShopItemBarView& item = SceneObject::Instantiate(friendsTemplate, &container.GetContainer());
    item.SetView(Sprite::Find("shop/heart"), "+1", "");
    item.SetTexts(Translate(entry.tagLocId), Translate("pu_newHearts_freeHeart"));
    item.InjectAction([this] {
        if (GetPlayer().GetConsumables().HasMaxHearts()) return ExplainFullHearts();
        PopupAskFriends::OpenWithLogin(AskFriendsData::CreateAskForHeartsData());
    });
    item.GetObject().AddComponent<HeartRefillUpdaterV2>();   // locks the item while the player has all lives
}

// Sells lives for gold: a certain number, a refill up to the player's maximum, or unlimited lives for some time.
void HeartItemManager::AddHearts(const Entry& entry, const Bundle& bundle, Container& container) {
    const auto offer = GoldOffer::Find(bundle);
    if (!offer) return Logger::Log(Logger::LogCode::UiProductNotFoundInStore, entry.bundleId);
    const ProductType type = entry.productType;
    const bool isUnlimited = type == ProductType::UnlimitedHeart;
    const int amount = type == ProductType::RefillHeart ? GetPlayer().GetConsumables().GetMaxHearts() : bundle[GoodType::Heart];
    Engine::Transform& grid = container.ShowGrid();   // small items share a grid
    ShopItemHeartView& item = SceneObject::Instantiate(heartTemplate, &grid);
    item.SetHeader(Translate(entry.tagLocId));
    const auto picture = Sprite::Find(isUnlimited ? "shop/hearts_unlimited" : amount > 1 ? "shop/hearts" : "shop/heart");
    const int minutes = bundle[GoodType::UnlimitedHeart];
    const std::string amountText = isUnlimited ? GetAmountString(GoodType::UnlimitedHeart, minutes) : fmt::format("x{}", amount);
    item.SetView(picture, amountText, /*price=*/"");
    item.SetGoldPrice(offer->price);
    item.InjectAction([this, type, offer = *offer] { BuyHearts(type, offer); });
    if (!isUnlimited) item.GetObject().AddComponent<HeartRefillUpdaterV2>();   // locks the item while the player has all lives
}

void HeartItemManager::ExplainFullHearts() const {
    const std::string text = Translate("pu_error_heartsFull");
    if (showError) showError(text);
    else ShowToast(text);
}

// Sells lives for gold, unless the player has all of them. A popup then shows the new lives. Only a refill has
// no popup, because the counter already shows that the player has all lives.
void HeartItemManager::BuyHearts(ProductType type, const GoldOffer& offer) const {
    using enum VirtualGoodsHandler::ConsumeVirtualGoodResponseType;
    using AnalyticsDataDispatching::ItemReceivedReason;
    const UserConsumables& consumables = GetPlayer().GetConsumables();
    const bool hasRoom = type == ProductType::UnlimitedHeart
                             ? consumables.HasRoomForUnlimitedHearts(offer.bundle[GoodType::UnlimitedHeart])
                             : !consumables.HasMaxHearts();
    if (!hasRoom) return ExplainFullHearts();
    const bool isRefill = type == ProductType::RefillHeart;
    const auto reason = isRefill ? ItemReceivedReason::RefillHeart : ItemReceivedReason::BuyHeart;
    if (DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(offer, reason) != Successful) {
        return outOfGold ? outOfGold() : ShowToast(Translate("pa_store_insufficientGoldToast"));
    }
    if (isRefill) return GetPlayer().GetConsumables().RefillHearts();   // all lives, even if the bundle contains fewer
    GiftEffectData data;
    data.gift = {.goods = offer.bundle, .giftType = GiftType::IAP, .specialGoodType = {}};
    PopupManager::GetInstance().ShowPopup<GiftEffect>(Popup::OpenFlags::None, data);
}

// --- Screens that only offer lives

// Creates the list of everything that gives the player lives. In the popup for players without lives (isOutOfHeartsPU), that is
// only the free life for a video. Returns the y coordinate of the list's lower end.
float HeartItemManager::CreateHeartPackages(std::function<void()> outOfGoldAction,
                                            std::function<void(const std::string&)> errorAction, bool isOutOfHeartsPU) {
    using enum ProductType;
    Clear();
    outOfGold = std::move(outOfGoldAction);
    showError = errorAction ? std::move(errorAction) : [](const std::string& text) { ShowError(text); };
    Container& container = SceneObject::Instantiate(containerTemplate, &GetTransform());
    for (const ProductType type : {ExtraHeart, Heart, RefillHeart, UnlimitedHeart, FreeHeart}) {
        const auto entry = GetConfig().GetUI().shopPopup.GetProductByType(type);
        if (!entry || !IsOffered(*entry) || (isOutOfHeartsPU && type != FreeHeart)) continue;
        CreateItem(*entry, container);
    }
    container.GetComponent<Engine::LayoutGroup>()->Rebuild();
    return -container.GetTransform().GetSize().y;   // the list begins at 0 and grows downwards
}

void HeartItemManager::Clear() {
    for (int i = GetTransform().GetChildCount(); i-- > 0;) GetTransform().GetChild(i).GetObject().DestroyImmediately();
}

}  // namespace Corvex::Zuzivaz
