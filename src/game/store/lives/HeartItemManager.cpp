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
    LIST_FIELDS(fields, purchase, adBehaviour, containerTemplate, heartTemplate, extraHeartTemplate, heartBarTemplate,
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

// Adds an item to the shop with which the player can ask their friends for lives.
void HeartItemManager::AddFriends(const Entry& entry, Container& container) const {
    ShopItemBarView& item = SceneObject::Instantiate(friendsTemplate, &container.GetContainer());
    item.SetView(Sprite::Find("shop/heart"), /*amountDetail=*/"+1", /*price=*/"");
    item.SetTexts(Translate(entry.tagLocId), Translate("pu_newHearts_freeHeart"));
    item.InjectAction([this] {
        if (GetPlayer().GetConsumables().HasMaxHearts()) return ExplainFullHearts();
        PopupAskFriends::OpenWithLogin(AskFriendsData::CreateAskForHeartsData());
    });
    // While the player has all lives, this component shows the item as locked. They can still tap it, and then learn the reason.
    item.GetObject().AddComponent<HeartRefillUpdaterV2>();
}

// Adds an item to the shop that sells lives for gold. There are three kinds of such items: a certain number of lives, a refill that
// gives players all of their lives back, and unlimited lives for some time.
void HeartItemManager::AddHearts(const Entry& entry, const Bundle& bundle, Container& container) {
    const auto offer = GoldOffer::Find(bundle);
    if (!offer) return Logger::Log(Logger::LogCode::UiProductNotFoundInStore, entry.bundleId);
    ShopItemHeartView& item = SceneObject::Instantiate(heartTemplate, &container.ShowGrid());   // small items share a grid
    item.SetHeader(Translate(entry.tagLocId));
    const ProductType type = entry.productType;
    const bool isUnlimited = type == ProductType::UnlimitedHeart;
    if (isUnlimited) {
        const int minutes = bundle[GoodType::UnlimitedHeart];
        item.SetView(Sprite::Find("shop/hearts_unlimited"), GetAmountString(GoodType::UnlimitedHeart, minutes), /*price=*/"");
    } else {
        const bool isRefill = type == ProductType::RefillHeart;
        const int lives = isRefill ? GetPlayer().GetConsumables().GetMaxHearts() : bundle[GoodType::Heart];
        item.SetView(Sprite::Find(lives > 1 ? "shop/hearts" : "shop/heart"), fmt::format("x{}", lives), /*price=*/"");
    }
    item.SetGoldPrice(offer->price);
    item.InjectAction([this, type, offer = *offer] { BuyHearts(type, offer); });
    if (!isUnlimited) item.GetObject().AddComponent<HeartRefillUpdaterV2>();   // locks the item while the player has all lives
}

void HeartItemManager::ExplainFullHearts() const {
    const std::string text = Translate("pu_error_heartsFull");
    if (showError) showError(text);
    else ShowToast(text);
}

// Called when the player buys lives for gold. There are three kinds: a certain number of lives, a refill that gives them all of
// their lives back, and unlimited lives for some time.
void HeartItemManager::BuyHearts(ProductType type, const GoldOffer& offer) const {
    using enum VirtualGoodsHandler::ConsumeVirtualGoodResponseType;
    using AnalyticsDataDispatching::ItemReceivedReason;
    if (!offer.guard.HasPlayerSeenPrice()) return;   // the tap was meant for something else, such as a gift in front of the shop
    const UserConsumables& consumables = GetPlayer().GetConsumables();
    // While lives are unlimited, the items with single lives are locked, even if the player lost one before.
    const bool hasAllLives = consumables.HasMaxHearts() || consumables.GetUnlimitedHeartsActive();
    if (type != ProductType::UnlimitedHeart && hasAllLives) return ExplainFullHearts();

    const bool isRefill = type == ProductType::RefillHeart;
    const auto reasonForAnalytics = isRefill ? ItemReceivedReason::RefillHeart : ItemReceivedReason::BuyHeart;
    const bool wasBought = DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(offer, reasonForAnalytics) == Successful;
    if (!wasBought) {   // the player doesn't have enough gold
        return outOfGold ? outOfGold() : ShowToast(Translate("pa_store_insufficientGoldToast"));
    }
    // The bundle of a refill may contain fewer lives than the player can have, so this adds the others.
    if (isRefill) return GetPlayer().GetConsumables().RefillHearts();

    // Shows what the player has bought. A refill doesn't need this, because the counter shows that all lives are back.
    GiftEffectData data;
    data.gift = {.goods = offer.bundle, .giftType = GiftType::IAP, .specialGoodType = {}};
    PopupManager::GetInstance().ShowPopup<GiftEffect>(Popup::OpenFlags::None, data);
}

// --- Screens that only offer lives

// Creates a list like in the shop, but only with items that give the player lives. The popup that opens when a player has no lives
// (isOutOfHeartsPU) only offers a free life for a video. Returns the y coordinate of the list's lower end.
float HeartItemManager::CreateHeartPackages(std::function<void()> outOfGoldAction,
                                            std::function<void(const std::string&)> errorAction, bool isOutOfHeartsPU) {
    using enum ProductType;
    Clear();   // removes the items from the last time
    outOfGold = std::move(outOfGoldAction);
    showError = errorAction ? std::move(errorAction) : [](const std::string& text) { ShowError(text); };
    Container& container = SceneObject::Instantiate(containerTemplate, &GetTransform());
    for (const ProductType type : {ExtraHeart, Heart, RefillHeart, UnlimitedHeart, FreeHeart}) {
        const auto entry = GetConfig().GetUI().shopPopup.GetProductByType(type);
        const bool isInList = !isOutOfHeartsPU || type == FreeHeart;
        if (entry && isInList && IsOffered(*entry)) CreateItem(*entry, container);
    }
    container.GetComponent<Engine::LayoutGroup>()->Rebuild();
    return -container.GetTransform().GetSize().y;   // the list begins at 0 and grows downwards
}

void HeartItemManager::Clear() {
    for (int i = GetTransform().GetChildCount(); i-- > 0;) GetTransform().GetChild(i).GetObject().DestroyImmediately();
}

}  // namespace Corvex::Zuzivaz
