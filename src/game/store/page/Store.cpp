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
constexpr int topGroupId = 0;       // the first group of the list

GameConfigBehaviour& GetConfig() { return *DataFramework::Get<GameConfigBehaviour>(); }

bool IsPiggyBankForSale() {
    return DataFramework::Get<PiggyBankManager>()->IsPurchasable() &&
           DataFramework::Get<IAPHandler>()->GetProductMeta(GetConfig().GetUI().piggyBank.productId);
}

// The cruise shop is for players at the Lantern Festival, which follows after the last city. It opens when they reach the last
// city, and then stays open.
bool IsCruiseShopOpen() {
    const bool isFestivalEnabled = GetConfig().GetUI().eocTournaments.show;
    const int currentCityId = GetPlayer().GetProgress().GetCurrentWorld().GetWorldId();
    const auto* lastCity = GetConfiguration().GetLastCity(/*releasedContentOnly=*/true);
    const bool isInLastCity = lastCity && lastCity->cityId == currentCityId;
    const bool isAtFestival = currentCityId == WorldLevelIndex::endOfContentWorld;
    const bool wasOpenBefore = GetPlayer().GetSettings().GetHasSeenCruiseShop().GetValue();
    return (isInLastCity && isFestivalEnabled) || isAtFestival || wasOpenBefore;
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
    const auto markAsStale = [this](auto&&...) { isStale = true; };
    UserDataBehaviour& player = GetPlayer();
    player.GetConsumables().HasFirstAdditionalHeartChanged().Add(*this, markAsStale);
    player.GetSettings().ShopTierChanged().Add(*this, markAsStale);
    player.GetSettings().IsPayerChanged().Add(*this, markAsStale);
    DataFramework::Get<IAPHandler>()->purchaseSucceeded.Add(*this, markAsStale);
    DataFramework::Get<FreeGoldAdManager>()->freeGoldAdStateChanged.Add(*this, markAsStale);
    DataFramework::Get<PiggyBankManager>()->statusChange.Add(*this, markAsStale);
    DataFramework::Get<ICityPass>()->onUpdateUI.Add(*this, markAsStale);
    DataFramework::Get<ShopProductManager>()->ready.Add(*this, markAsStale);
    DataFramework::Get<GameConfigLoader>()->serverConfigurationsLoaded.Add(*this, markAsStale);
}

// --- Creating the list

// Fills the shop with the items that it sells. The shop can show a short list ("collapsed") or the complete one ("expanded").
// `newFocus` is what the player needs at the moment: gold ("coins"), lives ("hearts"), or nothing special. If they need something,
// the shop shows the complete list, and scrolls to the right section.
void Store::UpdateItems(ShopViewStat stat, ShopFocus newFocus) {
    const bool wasExpanded = viewStat == ShopViewStat::Expanded;
    focus = newFocus;
    viewStat = focus == ShopFocus::None ? stat : ShopViewStat::Expanded;
    Build();   // creates the items for this list

    const bool hasCollapsed = wasExpanded && viewStat == ShopViewStat::Collapsed;   // when the player leaves the shop
    if (focus == ShopFocus::Coins) {
        SnapTo(goldSection);
    } else if (focus == ShopFocus::Hearts) {
        SnapTo(heartSection);
    } else if (hasCollapsed) {
        SetScrollValue(0);   // the player sees the top of the list when they return
    } else {
        const float samePosition = list->GetAnchoredPosition().y;
        SetScrollValue(samePosition);   // scrolls back if the new list is shorter than that
    }
}

// Creates the whole list. As long as the phone's store hasn't answered, the prices in money are missing. In that case, the list
// only contains lives, which cost gold.
void Store::Build() {
    ClearAllItems();
    log.Info([] { return ListProducts(); });
    const bool needsPrices = host != ShopHost::OutOfHearts;   // that popup only offers free lives
    const bool arePricesMissing = needsPrices && !DataFramework::Get<ShopProductManager>()->IsReady();
    if (arePricesMissing) AddHeartsOnly();
    else AddProducts();
    if (host == ShopHost::Popup && (arePricesMissing || GetEntries().empty())) {
        DataFramework::Get<ShopProductManager>()->WarnOfMissingProducts();
    }
    Engine::LayoutGroup& layout = *list->GetComponent<Engine::LayoutGroup>();
    layout.padding.w = marginBelow;
    layout.Rebuild();   // AddExpandButton() needs the height of the list
    if (viewStat == ShopViewStat::Collapsed && !arePricesMissing) AddExpandButton(layout);
    layout.Rebuild();
    isStale = false;
    heightWhenBuilt = GetViewHeight();
}

// Creates the list again. There may be more or fewer items than before, but the group of items in the middle of the screen stays
// where it is, because the player is probably looking at it.
void Store::Renew() {
    const float scroll = list->GetAnchoredPosition().y, middleOfView = scroll + GetViewHeight() / 2;
    const auto getLowerEdge = [](const auto& group) {   // measured from the top of the list
        return group->GetTransform().GetSize().y - group->GetTransform().GetLocalPosition().y;
    };
    const auto groupInView =
        std::ranges::find_if(groupContainers, [&](const auto& group) { return getLowerEdge(group) > middleOfView; });
    const bool hasScrolledToGroup = scroll > 0 && groupInView != groupContainers.end();
    if (!hasScrolledToGroup) {
        Build();
        return SetScrollValue(scroll);
    }
    const int groupId = (*groupInView)->id;
    const float edgeInView = getLowerEdge(*groupInView) - scroll;   // measured from the top of the view
    Build();
    const auto sameGroup = std::ranges::find(groupContainers, groupId, [](const auto& group) { return group->id; });
    SetScrollValue(sameGroup != groupContainers.end() ? getLowerEdge(*sameGroup) - edgeInView : scroll);
}

void Store::ClearAllItems() {
    const auto oldContainers = std::exchange(groupContainers, {});
    for (const auto& container : oldContainers) container->GetObject().DestroyImmediately();
    if (expandButton) expandButton->GetObject().DestroyImmediately();
    mainAnchor->GetObject().SetActive(false);
    specialOfferCount = bundleCount = 0;
    goldSection = heartSection = nullptr;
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

// Returns what the configuration lists for this shop, in the order of the groups.
std::vector<const Store::Entry*> Store::GetEntries() const {
    auto entries = GetConfig().GetUI().shopPopup.GetProducts();
    std::erase_if(entries, [this](const Entry* entry) { return !IsSoldHere(*entry); });
    std::ranges::stable_sort(entries, {}, [this](const Entry* entry) {
        return std::pair(GetGroupId(*entry), viewStat == ShopViewStat::Collapsed ? entry->collapsedViewOrderId : entry->orderId);
    });
    return entries;
}

// The shop's page sells everything, but starts with a short list. Popups only offer what the player needs there.
bool Store::IsSoldHere(const Entry& entry) const {
    const ProductType type = entry.productType;
    if (host == ShopHost::Popup) return type == ProductType::Gold || type == ProductType::Bundle;
    if (host == ShopHost::OutOfHearts) return type == ProductType::FreeHeart || type == ProductType::AskAFriendHeart;
    const bool isInShortList = entry.collapsedViewGroupId != -1;
    return viewStat == ShopViewStat::Expanded || isInShortList;
}

int Store::GetGroupId(const Entry& entry) const {
    return viewStat == ShopViewStat::Collapsed ? entry.collapsedViewGroupId : entry.groupId;
}

// Adds the special offers at the top, then all products of the configuration, and then gold for a video. Players who still see ads
// also read that a purchase removes them. The popups for players without gold or without lives leave out most of this.
void Store::AddProducts() {
    const UserSettings& settings = GetPlayer().GetSettings();
    const bool seesAds = !settings.GetIsPayer() || settings.SeesAdsAgain();   // payers may see ads again after some time
    const bool onlyOffersLives = host == ShopHost::OutOfHearts;
    const bool isFullPage = host == ShopHost::Page && viewStat == ShopViewStat::Expanded;
    const bool startsAtTop = focus == ShopFocus::None;   // otherwise, BeginSection() adds the legal text where the player sees it
    if (!onlyOffersLives && startsAtTop) AddLegalText(FindOrAddGroup(topGroupId));
    if (isFullPage && IsCruiseShopOpen()) AddCruiseShop();
    if (!onlyOffersLives && IsPiggyBankForSale()) AddPiggyBank();
    if (host == ShopHost::Page && DataFramework::Get<ICityPass>()->IsPurchasable()) AddCityPass();
    if (!onlyOffersLives && seesAds) {   // a note that purchases remove the ads; the long and the short list have different ones
        SceneObject::Instantiate(viewStat == ShopViewStat::Expanded ? noAdsTemplate->GetObject() : *firstPurchaseTemplate,
                                 &FindOrAddGroup(topGroupId).GetTransform());
    }
    for (const Entry* entry : GetEntries()) CreateProduct(*entry, GetGroupId(*entry));
    if (isFullPage && goldSection) AddFreeGold();   // goldSection is null if the store sells no gold at the moment
}

// Until the phone's store has answered, the shop only offers lives, because the player can get them without money.
void Store::AddHeartsOnly() {
    using enum ProductType;
    for (const ProductType type : {FreeHeart, Heart, RefillHeart, UnlimitedHeart, AskAFriendHeart}) {
        CreateProduct(*GetConfig().GetUI().shopPopup.GetProductByType(type), topGroupId);
    }
}

// The configuration puts each product into a group. Returns the part of the list for this group, and creates it if necessary.
Store::Container& Store::FindOrAddGroup(int groupId) {
    const auto found = std::ranges::find(groupContainers, groupId, [](const auto& container) { return container->id; });
    if (found != groupContainers.end()) return **found;
    Container& container = SceneObject::Instantiate(containerTemplate, list.Get());
    container.id = groupId;
    groupContainers.push_back(container);
    return container;
}

// Called before an item with gold or with lives is added. Long lists have a title above the first item of each kind.
void Store::BeginSection(ShopFocus sectionType, Container& container) {
    const bool isGold = sectionType == ShopFocus::Coins;
    Handle<Container>& section = isGold ? goldSection : heartSection;
    if (section) return;   // not the first item
    section = container;
    // The short list has no titles, except while the game waits for the phone's store. It only contains lives during this time.
    const bool isShortList = viewStat == ShopViewStat::Collapsed && DataFramework::Get<ShopProductManager>()->IsReady();
    const bool isInPopupForLives = host == ShopHost::OutOfHearts;
    const bool hasTitle = !isInPopupForLives && !isShortList;
    if (hasTitle) {
        SceneObject& banner = SceneObject::Instantiate(*bannerTemplate, &container.GetTransform());
        const std::string title = Translate(isGold ? "shop_gold" : "shop_hearts");
        banner.GetComponentInChildren<Engine::Text>(/*withInactive=*/true)->SetText(title);
    }
    // If the player needs gold or lives, the list opens at this section. They don't see the top, where the legal text usually is.
    const bool opensHere = focus == sectionType;
    if (opensHere) AddLegalText(container);
}

void Store::AddLegalText(Container& container) { SceneObject::Instantiate(legalTemplate, &container.GetTransform()); }

// Adds a product of the configuration to the list. Leaves out products for money that the phone's store doesn't know, and those
// that don't fit into the short list any more.
void Store::CreateProduct(const Entry& entry, int groupId) {
    const auto bundle = entry.GetBundle();
    if (!bundle) return Engine::Log::Warning("The shop lists an unknown bundle: '{}'", entry.bundleId);
    const auto metadata = DataFramework::Get<IAPHandler>()->GetProductMeta(bundle->productId);
    const bool isForMoney = !entry.isVirtualGood;
    if (isForMoney && !metadata) {
        const bool isImportant = entry.productType == ProductType::Gold || entry.productType == ProductType::Bundle;
        if (isImportant) DataFramework::Get<ShopProductManager>()->WarnOfMissingProducts();
        return Logger::Log(Logger::LogCode::UiProductNotFoundInStore, entry.bundleId);
    }
    const std::string price = metadata ? ProductMetadataExtension::GetUserLocalizedPriceString(*metadata) : "";
    switch (entry.productType) {
        case ProductType::Gold:
            if (HasRoomForPack()) AddGold(*bundle, price, groupId);
            break;
        case ProductType::Bundle:
            if (HasRoomForPack()) AddPack(entry, *bundle, price, groupId);
            break;
        case ProductType::ExtraHeart:
            if (HasRoomForSpecialOffer()) AddHearts(entry, groupId);
            break;
        default: AddHearts(entry, groupId);   // all other products give the player lives; the short list has room for all of them
    }
}

// --- Gold and bundles

void Store::AddGold(const Bundle& bundle, const std::string& price, int groupId) {
    Container& container = FindOrAddGroup(groupId);
    BeginSection(ShopFocus::Coins, container);
    ShopItemView& item = SceneObject::Instantiate(goldTemplate, &container.ShowGrid());
    const int amount = bundle[GoodType::Gold];
    item.SetView(GoodAssets::GetShopGoldIcon(amount), GetAmountString(GoodType::Gold, amount), price);
    item.InjectAction([this, id = bundle.id] { purchase->BuyProduct(id); });
}

// Adds a bundle with several goods, which the player buys for money.
void Store::AddPack(const Entry& entry, const Bundle& bundle, const std::string& price, int groupId) {
    const auto* layout = GetConfiguration().GetBundlePackGoodsLayout(entry.bundlePackGoodsLayoutId);
    if (!layout) return;
    BundlePack& pack = SceneObject::Instantiate(packTemplate, &FindOrAddGroup(groupId).GetTransform());
    pack.SetContent(bundle, *layout, price, entry.bundleTitleLocTag, entry.badgeLocTag, entry.iconIndex);
    pack.InjectAction([this, id = bundle.id] { purchase->BuyProduct(id); });
    ++bundleCount;
}

// Offers gold for watching a video, if there is one.
void Store::AddFreeGold() {
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    if (!videos->IsOffered()) return;
    ShopItemBarView& item = SceneObject::Instantiate(adItemTemplate, &goldSection->GetContainer());
    const int amount = videos->GetBaseBundle()[GoodType::Gold];
    item.SetView(GoodAssets::GetGoldIcon(amount), GetAmountString(GoodType::Gold, amount), Translate("pu_gift_free"));
    item.SetTexts(Translate("shop_gold"), Translate("watch_ad"));
    item.InjectAction([videos] {
        videos->ReportButtonClick(AdPlacement::Shop, RewardedVideoType::FreeGold);   // tells analytics
        videos->PlayVideos();                                                        // shows the video
    });
    const Engine::Transform& goldForMoney = goldSection->GetGrid();
    item.GetTransform().SetSiblingIndex(goldForMoney.GetSiblingIndex());   // places the video above it
    videos->ReportButtonShown(AdPlacement::Shop, RewardedVideoType::FreeGold);
}

// --- Special offers

void Store::AddPiggyBank() {
    ShopItemBarView& item = SceneObject::Instantiate(piggyItemTemplate, &FindOrAddGroup(topGroupId).GetTransform());
    item.InjectAction([this] { DataFramework::Get<PiggyBankManager>()->Buy(*purchase); });
    ++specialOfferCount;
}

void Store::AddCityPass() {
    SceneObject::Instantiate(cityPassTemplate, &FindOrAddGroup(topGroupId).GetTransform());
    ++specialOfferCount;
}

void Store::AddCruiseShop() {
    SceneObject::Instantiate(cruiseTemplate, &FindOrAddGroup(topGroupId).GetTransform());
    GetPlayer().GetSettings().GetHasSeenCruiseShop().SetValue(true);
}

// --- Lives

void Store::AddHearts(const Entry& entry, int groupId) {
    if (!Zuzivaz::HeartItemManager::IsOffered(entry)) return;
    Container& container = FindOrAddGroup(groupId);
    BeginSection(ShopFocus::Hearts, container);
    heartItems->CreateItem(entry, container);
    if (entry.productType == ProductType::ExtraHeart) ++specialOfferCount;   // the short list has room for only two special offers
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
    const bool isResized = expandButton && GetViewHeight() != heightWhenBuilt;   // the window has been resized
    if (host != ShopHost::OutOfHearts && (isStale || isResized)) Renew();
    if (expandButton) expandButton->ShowCount(CountVideos());   // the number of available videos changes over time
}

int Store::CountVideos() const {
    const bool hasFreeHeart = GetConfig().GetAdsConfiguration().HasAnyRewardedAdId() && !adBehaviour->IsLocked();
    return DataFramework::Get<FreeGoldAdManager>()->IsOffered() + hasFreeHeart;
}

}  // namespace Corvex::Purchasable
