#include "game/events/pass/PopupBattlePassTicketPurchase.h"

#include "engine/core/Enum.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/extensions/DateTimeExtension.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/store/purchases/ProductMetadataExtension.h"
#include "game/store/purchases/StorePurchase.h"

namespace Corvex::Zuzivaz {

using Extension::DateTimeExtension;

REGISTER_COMPONENT(PopupBattlePassTicketPurchase)
REGISTER_COMPONENT(PopupBattlePassDayLeft)

namespace {

// The bundle that the player buys: the golden ticket, and any goods that come with it.
std::optional<Bundle> GetTicket() {
    const BattlePass* pass = BattlePassManager::GetBPConfig();
    return pass ? GetConfiguration().GetBundleById(pass->goldenPassBundleId) : std::nullopt;
}

// Called when the popup that sells the golden ticket has closed. If the player has bought the ticket, this is called later, when
// they have seen what they got. `request` contains functions of the code that has opened the popup.
void AfterPopup(const BattlePassTicketPurchasePopupData& request, bool isTicketBought) {
    if (request.onClose) request.onClose();
    if (isTicketBought && request.onPurchase) request.onPurchase();
    // The popup also closes if the player gets the ticket in another way, for example because an earlier payment has arrived.
    const auto pass = BattlePassManager::GetInstance();
    if (pass->IsGolden()) pass->AfterEnableGoldenPassPopup();   // opens the locks of the golden rewards
}

}  // namespace

void PopupBattlePassTicketPurchase::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, purchaseButton, priceText, timerText, shuffleGO, timerGO, purchase);
}

void PopupBattlePassTicketPurchase::OnCreate() {
    PopupBase::OnCreate();
    purchaseButton->clicked.Add(this, &PopupBattlePassTicketPurchase::PurchaseGoldenTicket);
    purchase->succeeded.Add(*this, [this] { *isTicketBought = true; });
}

const IStore::Product* PopupBattlePassTicketPurchase::GetProduct() {
    const auto ticket = GetTicket();
    return ticket && IAPHandler::IsInitialized() ? DataFramework::Get<IAPHandler>()->GetProduct(ticket->productId) : nullptr;
}

// The popup needs the price from the store. If the store isn't available, the player sees an error message, unless the popup would
// only open because they leave the page of the city pass.
ErrorType PopupBattlePassTicketPurchase::CheckOpenConditions(const PopupData& data) {
    if (BattlePassManager::GetInstance()->IsGolden()) return ErrorType::Silent;
    if (GetProduct()) return ErrorType::None;
    const auto request = data.As<BattlePassTicketPurchasePopupData>();
    const bool isLeavingPage = request && request->placement == Placement::BattlePassPUCloseWithoutGold;
    return isLeavingPage ? ErrorType::Silent : ErrorType::NoInternetConnection;
}

// Called when this popup opens. It sells the golden ticket, with which players get more rewards in the city pass. If it opens in a
// level, they also get a shuffle, so that they can continue the level.
void PopupBattlePassTicketPurchase::UpdatePopup(const PopupData& newData) {
    puData = Expect<BattlePassTicketPurchasePopupData>(newData);
    if (!puData) puData = std::make_shared<BattlePassTicketPurchasePopupData>();
    if (const auto* product = GetProduct()) {
        priceText->SetPlainText(ProductMetadataExtension::GetUserLocalizedPriceString(product->metadata));
    }
    shuffleGO->SetActive(puData->placement == Placement::InGame);
    timerGO->SetActive(puData->placement == Placement::InGame || puData->placement == Placement::DayLeftPU);

    isTicketBought = std::make_shared<bool>(false);   // becomes true when the player buys the ticket
    // If the player buys the ticket, another popup shows what they got, and onClose is only called when that has closed. By then,
    // this popup may be open again with new data. So onClose keeps the data of this time.
    onClose = [request = puData, isTicketBought = isTicketBought] { AfterPopup(*request, *isTicketBought); };
}

// Closes the popup when the player can't buy the ticket any more: because the city pass is over, or the offer that has opened this
// popup, or because they have bought the ticket on another device.
void PopupBattlePassTicketPurchase::OnUpdate() {
    const auto pass = BattlePassManager::GetInstance();
    const bool isOver = pass->HasEnded() || (puData->endTime && DateTimeExtension::IsRemainingTimeElapsed(*puData->endTime));
    if ((isOver || pass->IsGolden()) && !purchase->IsWaiting()) return Close();
    if (!timerGO->IsActiveSelf()) return;
    const std::string left =
        puData->endTime ? DateTimeExtension::FormatTimeLeft(*puData->endTime) : pass->GetRemainingTimeText();
    timerText->SetText(Translate("citypassOOM_timer", left));
}

// Buys the golden ticket. If the popup opens in a level, the player has no moves left, and the popup promises them a shuffle of the
// tiles with the ticket. If the ticket's bundle has none, they also get the bundle of the offer that has opened this popup.
void PopupBattlePassTicketPurchase::PurchaseGoldenTicket() {
    const auto ticket = GetTicket();
    if (!ticket) return;
    IAPHandler::Order order;
    order.placement = Engine::ToName(puData->placement);
    const bool lacksShuffle = !ticket->goods.contains(GoodType::PowerUpShuffle);
    if (puData->placement == Placement::InGame && lacksShuffle) order.bonusBundleIds = {puData->offeredBundleId};
    // Order the configured ID. For some players, it stands for another bundle, whose ID `ticket` has.
    purchase->BuyProduct(BattlePassManager::GetBPConfig()->goldenPassBundleId, order);
}

}  // namespace Corvex::Zuzivaz
