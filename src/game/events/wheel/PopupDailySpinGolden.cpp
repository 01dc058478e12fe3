#include "game/events/wheel/PopupDailySpinGolden.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/audio/AudioController.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/events/wheel/SpinWheel.h"
#include "game/events/wheel/SpinWheelPopups.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/store/purchases/ProductMetadataExtension.h"
#include "game/store/purchases/StorePurchase.h"
#include "game/tutorials/EventTutorials.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupDailySpinGolden)

void PopupDailySpinGolden::Describe(Engine::Fields& fields) {
    PopupDailySpin::Describe(fields);
    AUTHORED(fields, multiplierSpin, hub, purchaseButton, priceText, purchase);
}

void PopupDailySpinGolden::OnCreate() {
    PopupDailySpin::OnCreate();
    purchaseButton->clicked.Add(this, &PopupDailySpinGolden::BuySpin);
    GetSetting().refreshDailySpin.Add(*this, [this] {   // a late payment may arrive while the popup is open
        if (GetObject().IsActive() && !IsTurning() && !isAskingBeforeClosing) ShowReadyButtons();
    });
}

// Prepares the golden wheel. In some events, a second wheel turns inside of it, and multiplies the prize.
void PopupDailySpinGolden::UpdatePopup(const PopupData& newData) {
    const LuckyWheel* current = GetSetting().GetCurrentConfig();
    isAskingBeforeClosing = false;
    ticketId = current ? current->goldenRewardActivation : "";   // the bundle that players buy to spin this wheel
    PopupDailySpin::UpdatePopup(newData);   // throws if there is no event
    const bool hasMultiplier = current->goldenMultiplierEnable;
    multiplierSpin->GetObject().SetActive(hasMultiplier);
    hub->SetActive(!hasMultiplier);
    if (!hasMultiplier) return;
    multiplierSpin->Prepare(SpinDraw(shownWheel, GetSetting().GetSeed(Wheel::Multiplier)));
    const SpinDraw& draw = multiplierSpin->GetDraw();
    // The result is fixed before the wheel turns, so analytics gets it now. It lists the results of the inner wheel as free spins.
    GetSetting().ReportShownWheel(/*isFree=*/true, draw.analyticsText, draw.GetWinReward().bundleId, draw.randomNumber);
}

void PopupDailySpinGolden::OnFadedIn() {
    PopupDailySpin::OnFadedIn();
    AudioController::GetInstance().FadeInMusic();
}

std::vector<Engine::Handle<SpinWheelView>> PopupDailySpinGolden::GetWheels() const {
    if (!multiplierSpin->GetObject().IsActiveSelf()) return {wheel};
    return {wheel, multiplierSpin};
}

// Says how much gold the player can win with the jackpot. If the wheel has no jackpot, uses its first prize, if there is one.
std::string PopupDailySpinGolden::GetBottomText() const {
    const SpinDraw& draw = wheel->GetDraw();
    const auto& jackpot = draw.wedges[draw.jackpotIndex];   // jackpotIndex is 0 if there is no jackpot
    const auto bundle = jackpot ? GetConfiguration().GetBundleById(jackpot->bundleId) : std::nullopt;
    return bundle ? Translate("pu_spin_golden_text_bottom2", bundle->GetGold()) : "";
}

// Reports the spin to analytics. An inner wheel is reported like a spin of the free wheel.
void PopupDailySpinGolden::ReportTurn(const std::string& action) const {
    if (action == "Spin") GetSetting().ReportStep("SpinWheelGoldenSpinScreenActiveView");
    GetSetting().ReportStep("SpinWheelGoldenSpinScreen" + action);
    if (GetWheels().size() > 1) PopupDailySpin::ReportTurn(action);
}

// --- Paying for the spin

// Players who have paid can start the wheel, but not leave before they have done so. For all others, a button sells the spin for
// money. It is disabled while the store doesn't know the price.
void PopupDailySpinGolden::ShowReadyButtons() {
    if (GetSetting().GetPurchasedGoldenSpin()) return ShowButtons({spinButton, spinHelpButton});
    const auto ticket = GetConfiguration().GetBundleById(ticketId);
    const auto* product = ticket ? DataFramework::Get<IAPHandler>()->GetProduct(ticket->productId) : nullptr;
    purchaseButton->SetInteractable(product != nullptr);
    priceText->SetPlainText(product ? ProductMetadataExtension::GetUserLocalizedPriceString(product->metadata) : "…");
    ShowButtons({purchaseButton, spinHelpButton, spinCloseButton});
}

void PopupDailySpinGolden::BuySpin() {
    GetSetting().ReportStep("SpinWheelGoldenSpinScreenPurchaseButtonClick");
    purchase->BuyProduct(ticketId, {}, [this](const Bundle&) { Turn(); });
}

// --- Closing the popup

// Asks the player whether they really want to leave. They can't leave during a spin, or before they have used a spin that they have
// paid for.
void PopupDailySpinGolden::OnCloseButton() {
    const bool mustSpin = IsTurning() || GetSetting().GetPurchasedGoldenSpin();
    if (mustSpin || isAskingBeforeClosing || FTUEManager::GetInstance()->IsRunningFTUE<SpinFTUE>()) return;
    Commands::RunOn(AskBeforeClosing(), *this);
}

// Closes the wheel if the player confirms it, unless a late payment has arrived in the meantime.
CommandEnumerator PopupDailySpinGolden::AskBeforeClosing() {
    isAskingBeforeClosing = true;
    GetSetting().ReportStep("SpinWheelGoldenSpinScreenClose");
    const auto isLeaving = std::make_shared<bool>(false);
    SpinWheelChoiceData data;
    data.onClickClose = [isLeaving] { *isLeaving = true; };
    co_yield PopupManager::GetInstance().ShowPopupAndWait<PopupSpinWheelSkipGolden>(data);
    isAskingBeforeClosing = false;
    const bool hasPaid = GetSetting().GetPurchasedGoldenSpin();   // a late payment has arrived, so the player can spin now
    if (!*isLeaving || hasPaid) {
        GetSetting().ReportStep("SpinWheelGoldenSpinScreenClosePopupClickNo");
        ShowReadyButtons();
        co_return;
    }
    GetSetting().UpdateSpinLeftToday();   // updates the button on the map, where the player can open this wheel again
    GetSetting().ReportStep("SpinWheelGoldenSpinScreenClosePopupClickYes");
    ClosePopup();
}

// --- Granting the prize

// Returns the prize of the outer wheel, multiplied by the result of the inner wheel, if there is one.
Bundle PopupDailySpinGolden::GetPrize() const {
    Bundle prize = PopupDailySpin::GetPrize();
    const float multiplier = GetWheels().size() > 1 ? multiplierSpin->GetWinReward().multiplier : 1;
    for (auto& [type, amount] : prize.goods) amount = static_cast<int>(multiplier * static_cast<float>(amount));
    return prize;
}

Bundle PopupDailySpinGolden::GrantPrize() { return SpinWheel::GrantGoldenPrize(GetPrize()); }

void PopupDailySpinGolden::Leave() {
    GetSetting().UpdateSpinLeftToday();
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
