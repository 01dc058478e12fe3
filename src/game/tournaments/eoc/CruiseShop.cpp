#include "game/tournaments/eoc/CruiseShop.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/backend/records/PurchaseResult.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/records/Product.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/ClubSettings.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/page/ShopItemView.h"
#include "game/widgets/items/GoodAssets.h"
#include "game/widgets/text/SpriteAssetExtensions.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsItemReceivedData;
using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;
using Popup::OpenFlags;
using Popup::PopupManager;

REGISTER_COMPONENT(CruiseShopItem)
REGISTER_COMPONENT(PopupEOCCruiseShop)
REGISTER_COMPONENT(PopupEOCCruiseShopInfo)
REGISTER_COMPONENT(EOCBoxGoods)
REGISTER_COMPONENT(PopupEOCGiftBoxInfo)
REGISTER_COMPONENT(ShopItemCruise)

namespace {

constexpr int boxSizes = 3;

int GetShells() { return GetPlayer().GetConsumables().GetShell(); }

// Called when the server has sold a gift box to the player, who pays with shells. Gives them the contents, and shows how the box
// opens. Some boxes also contain a gift for the other members of the player's club.
void Grant(const PurchaseResult& result, int price, GiftType box) {
    Bundle contents = result.bundle;
    UserConsumables& owned = GetPlayer().GetConsumables();
    AnalyticsItemReceivedData record(ItemAction::Bonus, ItemReceivedReason::EOCCruiseShop, ItemReceivedReasonGroup::Purchase);
    const UserConsumables::Goods costs = {{GoodType::Shell, price}};
    // Usually, players can't get more than a certain number of each booster. But they have paid for these.
    owned.UpdateVirtualGoods(std::move(record), &contents, costs, /*ignoreLimits=*/true);
    owned.SyncProtectedGoods(result.protectedGoods);   // the server also counts some goods, and its numbers are valid
    GetPlayer().SaveNow();
    const bool hasGiftForClub = result.giftBox.has_value();
    if (hasGiftForClub) GetPlayer().GetSettings().GetClubSettings().RefreshNow();   // so that the club's page shows the gift
    GiftEffectData data;
    data.gift.goods = contents;
    data.gift.giftType = box;
    PopupManager::GetInstance().ShowPopup<GiftEffect>(OpenFlags::None, data);
}

}  // namespace

// --- Boxes that the shop sells

void CruiseShopItem::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, nameText, costText, infoButton, purchaseButton, boxLid, boxBody, lids, bodies);
}

void CruiseShopItem::OnCreate() {
    infoButton->clicked.Add(this, &CruiseShopItem::ShowContents);
    purchaseButton->clicked.Add(this, &CruiseShopItem::OnPurchaseButton);
}

// Shows a box that the player can buy with shells. There are two types in three sizes: mystery boxes, and friendship boxes, which
// also contain gifts for the player's club.
void CruiseShopItem::Setup(const UserInterface::CruiseProduct& cruiseProduct) {
    bundle = cruiseProduct.GetBundle().value_or(Bundle());
    boxType = cruiseProduct.IsClubProduct() ? BoxType::Friendship : BoxType::Mystery;
    boxSize = static_cast<BoxSize>(std::clamp(cruiseProduct.iconIndex, 0, boxSizes - 1));
    nameText->SetText(Translate(cruiseProduct.tagLocId));
    ShowPrice();
    // `lids` and `bodies` have a picture for each box, in the order of GiftType.
    const int picture = static_cast<int>(GetGiftType()) - static_cast<int>(GiftType::Mystery1);
    boxLid->SetSprite(lids.at(picture));
    boxBody->SetSprite(bodies.at(picture));
}

GiftType CruiseShopItem::GetGiftType() const {
    const GiftType first = boxType == BoxType::Friendship ? GiftType::Friendship1 : GiftType::Mystery1;
    return static_cast<GiftType>(static_cast<int>(first) + static_cast<int>(boxSize));
}

int CruiseShopItem::GetPrice() const {
    const Product* product = GetConfiguration().GetProductById(bundle.productId);
    return product ? product->price.shells : 0;
}

void CruiseShopItem::ShowPrice() {
    shownPrice = GetPrice();
    costText->SetText(SpriteAssetExtensions::AsAssetString(shownPrice, SpriteAsset::Shell, /*inFront=*/false));
    purchaseGuard.OnPriceShown();
}

void CruiseShopItem::ShowContents() {
    PopupEOCGiftBoxInfoData data;
    data.bundle = bundle;
    PopupManager::GetInstance().ShowPopup<PopupEOCGiftBoxInfo>(OpenFlags::None, data);
}

// If the price has changed since it was displayed, updates the text and waits for another tap.
void CruiseShopItem::OnPurchaseButton() {
    if (!purchaseGuard.HasPlayerSeenPrice()) return;
    if (!GetConfiguration().GetProductById(bundle.productId)) {   // the product was withdrawn, so GetPrice() returns 0
        ShowNotice(Translate("pu_saleResult_Fail"), /*flags=*/{}, Translate("pu_saleResult_FailHeader"));
        return;
    }
    if (GetPrice() != shownPrice) return ShowPrice();
    const bool isForClub = !bundle.clubBundleId.empty();
    if (isForClub && !GetPlayer().GetSettings().GetClubSettings().IsInClub()) {
        ShowNotice(Translate("pu_cruiseShop_clubMessage"));
    } else if (GetShells() < GetPrice()) {
        ShowNotice(Translate("pu_cruiseShop_notEnoughShells"));
    } else {
        Buy();
    }
}

// Buys a box with shells, the currency of the Lantern Festival. The server decides what is in the box. If the purchase fails, the
// player keeps their shells, and can press the button again.
void CruiseShopItem::Buy() {
    purchaseButton->SetInteractable(false);
    const CommandLibrary::UntilAnswered spinner(PopupManager::GetInstance().ShowSpinner());
    const auto enableButton = [self = Engine::Handle(this)](const auto&...) {
        if (self) self->purchaseButton->SetInteractable(true);
    };
    DataFramework::Get<AWSCognitoLambda>()->BuyWithVCAsync(
        bundle.productId, /*additionalData=*/nullptr,
        {.onResult = spinner.Then([enableButton, price = GetPrice(), box = GetGiftType()](const PurchaseResult& result) {
             enableButton();
             if (result.error.empty()) Grant(result, price, box);
         }),
         .onFailure = spinner.Then(enableButton)});
}

// --- The shop

void PopupEOCCruiseShop::Describe(Engine::Fields& fields) {
    PopupEOC::Describe(fields);
    LIST_FIELDS(fields, shellAmountText, rowTemplate, mysteryGiftsParent, friendshipGiftsParent, friendshipGiftsSection);
}

void PopupEOCCruiseShop::OnCreate() {
    PopupEOC::OnCreate();
    GetPlayer().GetConsumables().ShellAmountChanged().Add(this, &PopupEOCCruiseShop::OnShellAmountChanged);
}

void PopupEOCCruiseShop::ShowShells() {
    shellAmountText->SetText(SpriteAssetExtensions::AsAssetString(GetShells(), SpriteAsset::Shell, /*inFront=*/true));
}

// Shows the shop of the Lantern Festival, the "cruise shop". It sells gift boxes, and players pay with shells. Mystery boxes are
// for the player alone. Friendship boxes also contain a gift for each member of the player's club.
void PopupEOCCruiseShop::UpdatePopup(const PopupData&) {
    for (const auto& old : cruiseShopItems) old->GetObject().DestroyImmediately();
    cruiseShopItems.clear();
    ShowShells();   // how many the player has
    const UserInterface& ui = GetConfiguration().ui;
    const bool sellsFriendshipBoxes = !ui.eocTournaments.hideFriendshipBoxes;
    friendshipGiftsSection->SetActive(sellsFriendshipBoxes);
    for (const auto& product : ui.cruiseShop.products) {
        const bool isFriendshipBox = product.IsClubProduct();
        if (isFriendshipBox && !sellsFriendshipBoxes) continue;
        const auto& parent = isFriendshipBox ? friendshipGiftsParent : mysteryGiftsParent;
        CruiseShopItem& row = Engine::SceneObject::Instantiate(rowTemplate, parent.Get());
        row.GetObject().SetActive(true);
        row.Setup(product);
        cruiseShopItems.push_back(row);
    }
}

// --- Contents of a box

void EOCBoxGoods::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, goodTemplate); }

// Shows the goods in a box side by side. Each amount is multiplied by the number of players who get them.
void EOCBoxGoods::SetBundle(const Bundle& bundle, int multiplier) {
    for (const auto& old : goodIcons) old->GetObject().DestroyImmediately();
    goodIcons.clear();
    for (const auto& [type, amount] : bundle.goods) {
        if (amount < 1) continue;
        ImageGoodIcon& icon = Engine::SceneObject::Instantiate(goodTemplate, &GetTransform());
        icon.GetObject().SetActive(true);
        icon.Init(amount * multiplier, type);
        goodIcons.push_back(icon);
    }
}

void PopupEOCGiftBoxInfo::Describe(Engine::Fields& fields) {
    PopupEOC::Describe(fields);
    LIST_FIELDS(fields, panel, selfBoxGoods, clubBoxGoods, clubSection, clubSplitInfoText, heightForOne, heightForClub);
}

// Shows what is in a gift box that the player can buy. Some boxes also contain a gift for each other member of the player's club.
// The popup then shows what a full club would get together.
void PopupEOCGiftBoxInfo::UpdatePopup(const PopupData& newData) {
    const auto data = Expect<PopupEOCGiftBoxInfoData>(newData);
    if (!data) return;
    selfBoxGoods->SetBundle(data->bundle, /*multiplier=*/1);
    const auto giftForMember = GetConfiguration().GetBundleById(data->bundle.clubBundleId);
    clubSection->SetActive(giftForMember.has_value());
    panel->SetHeight(giftForMember ? heightForClub : heightForOne);
    if (!giftForMember) return;
    const int otherMembers = GetConfiguration().ui.club.maxClubMembers - 1;
    clubBoxGoods->SetBundle(*giftForMember, /*multiplier=*/otherMembers);
    clubSplitInfoText->SetText(Translate("pu_cruiseShop_giftBoxClubInfo3", otherMembers));
}

// --- Entry in the store

// This row of the shop leads to another shop, in which players pay with shells. Explains how to get shells if the player has none.
void ShopItemCruise::OnCreate() {
    GetPlayer().GetConsumables().ShellAmountChanged().Add(this, &ShopItemCruise::OnShellAmountChanged);
    GetComponent<Purchasable::ShopItemBarView>()->InjectAction([] {
        if (GetShells() < 1) {
            PopupManager::GetInstance().ShowPopup<PopupEOCCruiseShopInfo>();
        } else {
            PopupManager::GetInstance().ShowPopup<PopupEOCCruiseShop>();
        }
    });
    GetComponent<Purchasable::ShopItemBarView>()->SetTexts(Translate("pu_cruiseShop_header"), Translate("pu_cruiseShop_text"));
    ShowShells();
}

void ShopItemCruise::ShowShells() {
    GetComponent<Purchasable::ShopItemBarView>()->SetView(GoodAssets::GetIcon(GoodType::Shell), std::to_string(GetShells()),
                                                          Translate("pu_cruiseShop_open"));
}

}  // namespace Corvex::Zuzivaz
