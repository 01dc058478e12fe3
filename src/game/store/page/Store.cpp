#include "game/store/page/Store.h"

#include <algorithm>

#include "engine/core/JsonRecord.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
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

constexpr int topGroupId = 0;   // the first group of the list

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

// Returns how far the lower edge of a group of items is from the top of the list.
float GetLowerEdge(const ShopItemContainerView& group) {
    return group.GetTransform().GetSize().y - group.GetTransform().GetLocalPosition().y;
}

// Called if the shop should sell a product for money, but the phone's store doesn't know the product.
void ReportUnknownProduct(const UserInterface::ShopPopup::Product& entry) {
    using enum UserInterface::ProductType;
    const bool isImportant = entry.productType == Gold || entry.productType == Bundle;
    if (isImportant) DataFramework::Get<ShopProductManager>()->WarnOfMissingProducts();   // asks the player to restart the game
    Logger::Log(Logger::LogCode::UiProductNotFoundInStore, entry.bundleId);
}

std::string ListProducts() {
    std::vector<std::string> ids;
    for (const auto* entry : GetConfig().GetUI().shopPopup.GetProducts()) ids.push_back(entry->bundleId);
    return ids.empty() ? "No Products" : Engine::ToJson(ids).dump();
}

}  // namespace

void Store::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, host, scrollRect, list, mainAnchor, marginBelow, purchase, adBehaviour, heartItems, containerTemplate,
                packTemplate, goldTemplate, adItemTemplate, piggyItemTemplate, cityPassTemplate, cruiseTemplate, noAdsTemplate,
                firstPurchaseTemplate, bannerTemplate, expandTemplate, legalTemplate);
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

// Creates the list of everything that this shop sells. The phone's store knows the prices in money. Until it has sent them, the
// list only contains lives, which cost gold.
void Store::Build() {
    ClearAllItems();
    log.Info([] { return ListProducts(); });
    const bool needsPrices = host != ShopHost::OutOfHearts;   // that popup only offers free lives
    const bool arePricesMissing = needsPrices && !DataFramework::Get<ShopProductManager>()->IsReady();
    if (arePricesMissing) AddHeartsOnly();
    else AddProducts();
    // The popup for players without gold only sells products for money. If there are none, restarting the game may help.
    if (host == ShopHost::Popup && (arePricesMissing || GetEntries().empty())) {
        DataFramework::Get<ShopProductManager>()->WarnOfMissingProducts();
    }

    Engine::LayoutGroup& layout = *list->GetComponent<Engine::LayoutGroup>();
    layout.padding.w = marginBelow;
    layout.Rebuild();   // places all items, because AddExpandButton() needs the height of the list
    const bool isShortList = viewStat == ShopViewStat::Collapsed;
    if (isShortList && !arePricesMissing) AddExpandButton(layout);
    layout.Rebuild();   // makes room for the button
    // A pack may have appeared where the player wanted to get a free life, for example because the phone's store has only now sent
    // the prices. But the menu also updates this page while the player is on another one, where they may be buying something.
    const auto page = GetComponentInParent<Engine::CanvasGroup>();
    const bool isSeen = !page || page->alpha > 0;
    constexpr double listChanges = 0.2;   // seconds until the player can read a price
    if (isSeen) Engine::Input::CoverScreen(listChanges);
    isStale = false;
    heightWhenBuilt = GetViewHeight();   // OnUpdate() creates the list again if the size of the window changes
}

// Creates the shop's list again, because something for sale has changed. There may be more or fewer items than before. But the
// group of items in the middle of the screen stays at its place, because the player is probably looking at it.
void Store::Renew() {
    const float scroll = list->GetAnchoredPosition().y;   // how far the player has scrolled down
    const Handle<Container> seenGroup = FindGroupAt(scroll + GetViewHeight() / 2);
    if (scroll <= 0 || !seenGroup) {   // the player sees the top of the list, or its empty end
        Build();
        return SetScrollValue(scroll);
    }
    const int groupId = seenGroup->id;
    const float distanceFromTopOfScreen = GetLowerEdge(*seenGroup) - scroll;
    Build();   // destroys `seenGroup`, and usually creates a group with the same ID
    const auto sameGroup = std::ranges::find(groupContainers, groupId, [](const auto& group) { return group->id; });
    SetScrollValue(sameGroup != groupContainers.end() ? GetLowerEdge(**sameGroup) - distanceFromTopOfScreen : scroll);
}

// Returns the group of items at this distance from the top of the list, or null if the list is shorter.
Handle<Store::Container> Store::FindGroupAt(float distance) const {
    const auto group =
        std::ranges::find_if(groupContainers, [&](const auto& each) { return GetLowerEdge(*each) > distance; });
    return group != groupContainers.end() ? *group : nullptr;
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

// Fills the shop's list. It begins with special offers. Then the products follow that the configuration lists for this shop. The
// popup for players without lives has no special offers.
void Store::AddProducts() {
    if (host != ShopHost::OutOfHearts) AddSpecialOffers();
    for (const Entry* entry : GetEntries()) CreateProduct(*entry, GetGroupId(*entry));
    if (IsFullPage() && goldSection) AddFreeGold();   // goldSection is null if the shop sells no gold at the moment
}

// Adds the top of the shop's list: a link to the terms of use, special offers such as the piggy bank, and a note for players who
// see ads.
void Store::AddSpecialOffers() {
    // If the player needs gold or lives, the list opens further down. BeginSection() then adds the link there.
    const bool opensAtTop = focus == ShopFocus::None;
    if (opensAtTop) AddLegalText(FindOrAddGroup(topGroupId));
    if (IsFullPage() && IsCruiseShopOpen()) AddCruiseShop();   // not in the short list, and not in popups
    if (IsPiggyBankForSale()) AddPiggyBank();
    const bool isPopup = host != ShopHost::Page;   // popups only offer what the player needs there
    if (!isPopup && DataFramework::Get<ICityPass>()->IsPurchasable()) AddCityPass();

    const UserSettings& settings = GetPlayer().GetSettings();
    const bool seesAds = !settings.GetIsPayer() || settings.SeesAdsAgain();   // for some players, the ads return after some time
    if (seesAds) AddNoteAboutAds();
}

// Tells the player that any purchase removes the ads. The short list and the full list have different notes.
void Store::AddNoteAboutAds() {
    SceneObject& note = viewStat == ShopViewStat::Expanded ? noAdsTemplate->GetObject() : *firstPurchaseTemplate;
    SceneObject::Instantiate(note, &FindOrAddGroup(topGroupId).GetTransform());
}

// Until the phone's store has answered, the shop only offers lives, because the player can get them without money.
void Store::AddHeartsOnly() {
    using enum ProductType;
    for (const ProductType type : {FreeHeart, Heart, RefillHeart, UnlimitedHeart, AskAFriendHeart}) {
        // The configuration may not list these products. GetProductByType() then returns a default.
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

// The shop has a section with gold, and another one with lives. This is called before each item of these sections is added. Before
// the first one, it adds the title of the section.
void Store::BeginSection(ShopFocus sectionType, Container& container) {
    const bool isGold = sectionType == ShopFocus::Coins;
    Handle<Container>& section = isGold ? goldSection : heartSection;
    if (section) return;   // the section already has items
    section = container;
    if (HasTitles()) {
        SceneObject& banner = SceneObject::Instantiate(*bannerTemplate, &container.GetTransform());
        const std::string title = Translate(isGold ? "shop_gold" : "shop_hearts");
        banner.GetComponentInChildren<Engine::Text>(/*withInactive=*/true)->SetText(title);
    }
    // The shop must show a link to the terms of use. It is usually at the top of the list. But if the player has opened the shop
    // because they need gold or lives, the list opens at that section, and they don't see the top.
    const bool opensHere = focus == sectionType;
    if (opensHere) AddLegalText(container);
}

// The shop has titles above the gold and above the lives, unless its list is so short that it doesn't need them.
bool Store::HasTitles() const {
    if (host == ShopHost::OutOfHearts) return false;   // this popup only offers lives
    // While the game waits for the phone's store, even the short list has a title, because it only contains lives.
    const bool isWaitingForStore = !DataFramework::Get<ShopProductManager>()->IsReady();
    return viewStat == ShopViewStat::Expanded || isWaitingForStore;
}

void Store::AddLegalText(Container& container) { SceneObject::Instantiate(legalTemplate, &container.GetTransform()); }

// Adds an item to the shop's list, for example a pack of gold. `entry` is the item's description in the configuration. If the list
// is the short one, it may already be full. Then the item is left out.
void Store::CreateProduct(const Entry& entry, int groupId) {
    const auto bundle = entry.GetBundle();   // the goods that the player gets
    if (!bundle) return Engine::Log::Warning("The shop lists an unknown bundle: '{}'", entry.bundleId);
    const auto metadata = DataFramework::Get<IAPHandler>()->GetProductMeta(bundle->productId);   // the price in money, if known
    const bool isForMoney = !entry.isVirtualGood;
    if (isForMoney && !metadata) return ReportUnknownProduct(entry);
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
        default: AddHearts(entry, groupId);   // all other products give the player lives, and also fit into the short list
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
    if (!layout) return;   // the configuration doesn't say how to arrange the goods
    BundlePack& pack = SceneObject::Instantiate(packTemplate, &FindOrAddGroup(groupId).GetTransform());
    pack.SetContent(bundle, *layout, price, entry.bundleTitleLocTag, entry.badgeLocTag, entry.iconIndex);
    pack.InjectAction([this, id = bundle.id] { purchase->BuyProduct(id); });
    ++bundleCount;   // the short list has room for only a few: see HasRoomForPack()
}

// Players can get a little gold for watching a video. If there is a video, adds an item for it to the shop, above the gold that
// costs money.
void Store::AddFreeGold() {
    const auto videos = DataFramework::Get<FreeGoldAdManager>();
    if (!videos->IsOffered()) return;
    ShopItemBarView& item = SceneObject::Instantiate(adItemTemplate, &goldSection->GetContainer());
    const int amount = videos->GetBaseBundle()[GoodType::Gold];   // for the first video; others can follow
    item.SetView(GoodAssets::GetGoldIcon(amount), GetAmountString(GoodType::Gold, amount), Translate("pu_gift_free"));
    item.SetTexts(Translate("shop_gold"), Translate("watch_ad"));
    item.InjectAction([videos] {
        videos->ReportButtonClick(AdPlacement::Shop, RewardedVideoType::FreeGold);   // for analytics
        videos->PlayVideos();
    });
    const Engine::Transform& goldForMoney = goldSection->GetGrid();
    item.GetTransform().SetSiblingIndex(goldForMoney.GetSiblingIndex());         // places the new item above it
    videos->ReportButtonShown(AdPlacement::Shop, RewardedVideoType::FreeGold);   // for analytics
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

// The shop's page first shows a short list. This adds the button that replaces it with the full list. A number on the button tells
// how many videos with a reward the player can watch there.
void Store::AddExpandButton(Engine::LayoutGroup& layout) {
    const float buttonHeight = expandTemplate->GetTransform().GetSize().y;
    const bool fitsBelowList = list->GetSize().y + buttonHeight <= GetViewHeight();
    Handle<Engine::Transform> parent = list;
    if (!fitsBelowList) {
        // The button stays at the bottom of the screen, in front of the list. The list gets empty space at its end, so that the
        // player can scroll until the button doesn't cover any items.
        parent = mainAnchor;
        layout.padding.w += mainAnchor->GetSize().y;
    }
    mainAnchor->GetObject().SetActive(!fitsBelowList);
    expandButton = SceneObject::Instantiate(expandTemplate, parent.Get());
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
