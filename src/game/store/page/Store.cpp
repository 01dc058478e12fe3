#include "game/store/page/Store.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Layout.h"
#include "game/ads/FreeGoldAdManager.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Logger.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/page/BundlePack.h"
#include "game/store/page/ICityPass.h"
#include "game/store/piggybank/PiggyBankManager.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/store/purchases/ProductMetadataExtension.h"
#include "game/store/purchases/ShopProductManager.h"
#include "game/store/purchases/StorePurchase.h"
#include "game/widgets/items/GoodAssets.h"
#include "sdk/common/logging/Logger.h"

namespace Corvex::Purchasable {

using Engine::Handle;
using Engine::SceneObject;
using Zuzivaz::FreeGoldAdManager;

REGISTER_COMPONENT(Store)

namespace {

const Vantor::CommonSdk::Logger& log = Vantor::CommonSdk::LoggerManager::GetLogger("Corvex.Store");

constexpr float marginBelow = 40;   // empty space at the end of the list

GameConfigBehaviour& GetConfig() { return *DataFramework::Get<GameConfigBehaviour>(); }

bool IsPiggyBankForSale() {
    return DataFramework::Get<PiggyBankManager>()->IsPurchasable() &&
           DataFramework::Get<IAPHandler>()->GetProductMeta(GetConfig().GetUI().piggyBank.productId);
}

// The cruise shop opens when the player has reached the last city. After that, it stays open.
bool IsCruiseShopOpen() {
    const int current = GetPlayer().GetProgress().GetCurrentWorld().GetWorldId();
    const auto* last = GetConfiguration().GetLastCity(true);
    const bool isNear = last && last->cityId == current && GetConfig().GetUI().eocTournaments.show;
    return current == WorldLevelIndex::endOfContentWorld || GetPlayer().GetSettings().GetHasSeenCruiseShop().GetValue() || isNear;
}

std::string ListProducts() {
    std::vector<std::string> ids;
    for (const auto* entry : GetConfig().GetUI().shopPopup.GetProducts()) ids.push_back(entry->bundleId);
    return ids.empty() ? "No Products" : Engine::ToJson(ids).dump();
}

}  // namespace

void Store::Describe(Engine::Fields& fields) {
    AUTHORED(fields, host, scrollRect, list, mainAnchor, purchase, adBehaviour, heartItems, containerTemplate,
             packTemplate, goldTemplate, adItemTemplate, piggyItemTemplate, cityPassTemplate, cruiseTemplate,
             noAdsTemplate, firstPurchaseTemplate, bannerTemplate, expandTemplate, legalTemplate);
}

// Creates the list again whenever something for sale may have changed. For example, a purchase can arrive from another device.
void Store::OnCreate() {
    const auto note = [this](auto&&...) { isStale = true; };
    UserDataBehaviour& player = GetPlayer();
    player.GetConsumables().HasFirstAdditionalHeartChanged().Add(*this, note);
    player.GetSettings().ShopTierChanged().Add(*this, note);
    player.GetSettings().IsPayerChanged().Add(*this, note);
    DataFramework::Get<IAPHandler>()->purchaseSucceeded.Add(*this, note);
    DataFramework::Get<FreeGoldAdManager>()->freeGoldAdStateChanged.Add(*this, note);
    DataFramework::Get<PiggyBankManager>()->statusChange.Add(*this, note);
    DataFramework::Get<ICityPass>()->onUpdateUI.Add(*this, note);
    DataFramework::Get<ShopProductManager>()->ready.Add(*this, note);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, note);
}

// --- Creating the list

void Store::UpdateItems(ShopViewStat stat, ShopFocus newFocus) {
    focus = newFocus;
    const ShopViewStat before = std::exchange(viewStat, focus == ShopFocus::None ? stat : ShopViewStat::Expanded);
    Build();
    if (focus != ShopFocus::None) SnapTo(focus == ShopFocus::Coins ? coins : hearts);
    else SetScrollValue(viewStat < before ? 0 : list->GetAnchoredPosition().y);
}

void Store::Build() {
    ClearAllItems();
    log.Info([] { return ListProducts(); });
    const bool isWithoutStore = host != ShopHost::OutOfHearts && !DataFramework::Get<ShopProductManager>()->IsReady();
    if (isWithoutStore) AddHeartsOnly();
    else AddProducts();
    if (host == ShopHost::Popup && (isWithoutStore || GetEntries().empty())) {
        DataFramework::Get<ShopProductManager>()->WarnOfMissingProducts();
    }
    Engine::LayoutGroup& layout = *list->GetComponent<Engine::LayoutGroup>();
    layout.padding.w = marginBelow;
    layout.Rebuild();
    if (viewStat == ShopViewStat::Collapsed && !isWithoutStore) AddExpandButton(layout);
    layout.Rebuild();
    isStale = false;
    shownHeight = GetViewHeight();
}

// Creates the list again. There may be more or fewer items than before, but the
// item that the player is looking at stays where it is.
void Store::Renew() {
    const float scroll = list->GetAnchoredPosition().y, middle = scroll + GetViewHeight() / 2;
    const auto getEnd = [](const auto& group) {
        return group->GetTransform().GetSize().y - group->GetTransform().GetLocalPosition().y;
    };
    const auto read = std::ranges::find_if(groupContainers, [&](const auto& group) { return getEnd(group) > middle; });
    const bool isAtTop = scroll <= 0 || read == groupContainers.end();
    const int id = isAtTop ? 0 : (*read)->id;
    const float rest = isAtTop ? 0 : getEnd(*read) - scroll;
    Build();
    const auto same = std::ranges::find(groupContainers, id, [](const auto& group) { return group->id; });
    SetScrollValue(isAtTop || same == groupContainers.end() ? scroll : getEnd(*same) - rest);
}

void Store::ClearAllItems() {
    for (const auto& container : std::exchange(groupContainers, {})) container->GetObject().DestroyImmediately();
    if (expandButton) expandButton->GetObject().DestroyImmediately();
    mainAnchor->GetObject().SetActive(false);
    currentTopOffer = currentTopItems = 0;
    coins = hearts = nullptr;
}

void Store::SetScrollValue(float value) {
    const float maxScroll = std::max(0.0f, list->GetSize().y - GetViewHeight());
    list->SetAnchoredPosition({list->GetAnchoredPosition().x, std::clamp(value, 0.0f, maxScroll)});
    scrollRect->StopMovement();
}

float Store::GetViewHeight() const { return scrollRect->GetTransform().GetSize().y; }

void Store::SnapTo(const Handle<Container>& container) {
    const float top = list->GetComponent<Engine::LayoutGroup>()->padding.y;
    if (container) SetScrollValue(-container->GetTransform().GetLocalPosition().y - top);
}

// --- Adding items to the list

std::vector<const Store::Entry*> Store::GetEntries() const {
    auto entries = GetConfig().GetUI().shopPopup.GetProducts();
    std::erase_if(entries, [this](const Entry* entry) {
        const ProductType type = entry->productType;
        if (host == ShopHost::Popup) return type != ProductType::Gold && type != ProductType::Bundle;
        if (host == ShopHost::OutOfHearts) return type != ProductType::FreeHeart && type != ProductType::AskAFriendHeart;
        return viewStat == ShopViewStat::Collapsed && entry->collapsedViewGroupId == -1;
    });
    std::ranges::stable_sort(entries, {}, [this](const Entry* entry) {
        return std::pair(GetGroupId(*entry), viewStat == ShopViewStat::Collapsed ? entry->collapsedViewOrderId : entry->orderId);
    });
    return entries;
}

int Store::GetGroupId(const Entry& entry) const {
    return viewStat == ShopViewStat::Collapsed ? entry.collapsedViewGroupId : entry.groupId;
}

void Store::AddProducts() {
    const UserSettings& settings = GetPlayer().GetSettings();
    const bool areAdsRemovable = !settings.GetIsPayer() || settings.CanRestoreAd();
    if (host != ShopHost::OutOfHearts && focus == ShopFocus::None) AddLegalText(GetGroupContainer(0));
    if (host == ShopHost::Page && viewStat == ShopViewStat::Expanded && IsCruiseShopOpen()) AddCruiseShop();
    if (host != ShopHost::OutOfHearts && IsPiggyBankForSale()) AddPiggyBank();
    if (host == ShopHost::Page && DataFramework::Get<ICityPass>()->IsPurchasable()) AddCityPass();
    if (host != ShopHost::OutOfHearts && areAdsRemovable) {
        SceneObject::Instantiate(viewStat == ShopViewStat::Expanded ? noAdsTemplate->GetObject() : *firstPurchaseTemplate,
                                 &GetGroupContainer(0).GetTransform());
    }
    for (const Entry* entry : GetEntries()) CreateProduct(*entry, GetGroupId(*entry));
    if (host == ShopHost::Page && viewStat == ShopViewStat::Expanded && coins) AddFreeGold();
}

// Until the phone's store has answered, the shop only offers lives, because the player can get them without money.
void Store::AddHeartsOnly() {
    using enum ProductType;
    for (const ProductType type : {FreeHeart, Heart, RefillHeart, UnlimitedHeart, AskAFriendHeart}) {
        CreateProduct(*GetConfig().GetUI().shopPopup.GetProductByType(type), 0);
    }
}

Store::Container& Store::GetGroupContainer(int groupId) {
    const auto found = std::ranges::find(groupContainers, groupId, [](const auto& container) { return container->id; });
    if (found != groupContainers.end()) return **found;
    Container& container = SceneObject::Instantiate(containerTemplate, list.Get());
    container.id = groupId;
    groupContainers.push_back(container);
    return container;
}

void Store::BeginSection(Handle<Container>& section, Container& container, const char* title) {
    if (section) return;
    section = container;
    const bool isShort = viewStat == ShopViewStat::Collapsed && DataFramework::Get<ShopProductManager>()->IsReady();
    if (host == ShopHost::OutOfHearts || isShort) return;
    SceneObject& banner = SceneObject::Instantiate(*bannerTemplate, &container.GetTransform());
    banner.GetComponentInChildren<Engine::Text>(true)->SetText(Translate(title));
    if (focus == (&section == &coins ? ShopFocus::Coins : ShopFocus::Hearts)) AddLegalText(container);
}

void Store::AddLegalText(Container& container) { SceneObject::Instantiate(legalTemplate, &container.GetTransform()); }

void Store::CreateProduct(const Entry& entry, int groupId) {
    const auto bundle = entry.GetBundle();
    if (!bundle) return Engine::Log::Warning("The shop lists an unknown bundle: '{}'", entry.bundleId);
    const auto metadata = DataFramework::Get<IAPHandler>()->GetProductMeta(bundle->productId);
    if (!entry.isVirtualGood && !metadata) {
        const bool isMissed = entry.productType == ProductType::Gold || entry.productType == ProductType::Bundle;
        if (isMissed) DataFramework::Get<ShopProductManager>()->WarnOfMissingProducts();
        return Logger::Log(Logger::LogCode::UiProductNotFoundInStore, entry.bundleId);
    }
    const std::string price = metadata ? ProductMetadataExtension::GetUserLocalizedPriceString(*metadata) : "";
    switch (entry.productType) {
        case ProductType::Gold:
            if (CanAddTopItems()) AddGold(*bundle, price, groupId);
            break;
        case ProductType::Bundle:
            if (CanAddTopItems()) AddPack(entry, *bundle, price, groupId);
            break;
        case ProductType::ExtraHeart:
            if (CanAddTopOffer()) AddHearts(entry, groupId);
            break;
        default: AddHearts(entry, groupId);
    }
}

// --- Gold and bundles

void Store::AddGold(const Bundle& bundle, const std::string& price, int groupId) {
    Container& container = GetGroupContainer(groupId);
    BeginSection(coins, container, "shop_gold");
    ShopItemView& item = SceneObject::Instantiate(goldTemplate, &container.GetCards());
    const int amount = bundle[GoodType::Gold];
    item.SetView(GoodAssets::GetShopGoldIcon(amount), GetAmountString(GoodType::Gold, amount), price);
    item.InjectAction([this, id = bundle.id] { purchase->BuyIPAProduct(id); });
}

void Store::AddPack(const Entry& entry, const Bundle& bundle, const std::string& price, int groupId) {
    const auto* layout = GetConfiguration().GetBundlePackGoodsLayout(entry.bundlePackGoodsLayoutId);
    if (!layout) return;
    BundlePack& pack = SceneObject::Instantiate(packTemplate, &GetGroupContainer(groupId).GetTransform());
    pack.SetContent(bundle, *layout, price, entry.bundleTitleLocTag, entry.badgeLocTag, entry.iconIndex);
    pack.InjectAction([this, id = bundle.id] { purchase->BuyIPAProduct(id); });
    ++currentTopItems;
}

void Store::AddFreeGold() {
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    if (!videos->ShowButton()) return;
    ShopItemBarView& item = SceneObject::Instantiate(adItemTemplate, &coins->GetContainer());
    const int amount = videos->GetBaseBundle()[GoodType::Gold];
    item.SetView(GoodAssets::GetGoldIcon(amount, -1), GetAmountString(GoodType::Gold, amount), Translate("pu_gift_free"));
    item.SetTexts(Translate("shop_gold"), Translate("watch_ad"));
    item.InjectAction([videos] {
        videos->OnAdButtonClicked(AdPlacement::Shop, RewardedVideoType::FreeGold);
        videos->OnFreeGoldButtonPressed();
    });
    // Place the video above the items that cost money.
    item.GetTransform().SetSiblingIndex(coins->GetCards().GetSiblingIndex());
    videos->OnAdButtonReady(AdPlacement::Shop, RewardedVideoType::FreeGold);
}

// --- Special offers

void Store::AddPiggyBank() {
    ShopItemBarView& item = SceneObject::Instantiate(piggyItemTemplate, &GetGroupContainer(0).GetTransform());
    item.InjectAction([this] { DataFramework::Get<PiggyBankManager>()->Buy(*purchase); });
    ++currentTopOffer;
}

void Store::AddCityPass() {
    SceneObject::Instantiate(cityPassTemplate, &GetGroupContainer(0).GetTransform());
    ++currentTopOffer;
}

void Store::AddCruiseShop() {
    SceneObject::Instantiate(cruiseTemplate, &GetGroupContainer(0).GetTransform());
    GetPlayer().GetSettings().GetHasSeenCruiseShop().SetValue(true);
}

// --- Lives

void Store::AddHearts(const Entry& entry, int groupId) {
    if (!Zuzivaz::HeartItemManager::IsOffered(entry)) return;
    Container& container = GetGroupContainer(groupId);
    BeginSection(hearts, container, "shop_hearts");
    heartItems->CreateItem(entry, container);
    if (entry.productType == ProductType::ExtraHeart) ++currentTopOffer;
}

// --- Expanding the short list

// Adds the button that opens the full list. If the screen has enough room, the button is below the short
// list. Otherwise it stays at the bottom of the screen, in front of the list. In that case, the list gets
// additional space at its end, so that the player can scroll the last items above the button.
void Store::AddExpandButton(Engine::LayoutGroup& layout) {
    const float height = expandTemplate->GetTransform().GetSize().y;
    const bool isLong = list->GetSize().y + height > GetViewHeight();
    if (isLong) layout.padding.w += mainAnchor->GetSize().y;
    mainAnchor->GetObject().SetActive(isLong);
    expandButton = SceneObject::Instantiate(expandTemplate, (isLong ? mainAnchor : list).Get());
    expandButton->Set([this] { UpdateItems(ShopViewStat::Expanded); });
    expandButton->ShowCount(CountVideos());
}

void Store::OnUpdate() {
    const bool isResized = expandButton && GetViewHeight() != shownHeight;   // the window has been resized
    if (host != ShopHost::OutOfHearts && (isStale || isResized)) Renew();
    if (expandButton) expandButton->ShowCount(CountVideos());   // the number of available videos changes over time
}

int Store::CountVideos() const {
    const bool hasFreeHeart = GetConfig().GetAdsConfiguration().HasAnyRewardedAdId() && !adBehaviour->IsLocked();
    return DataFramework::Get<FreeGoldAdManager>()->ShowButton() + hasFreeHeart;
}

}  // namespace Corvex::Purchasable
