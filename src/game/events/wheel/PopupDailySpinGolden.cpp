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
    LIST_FIELDS(fields, multiplierSpin, hub, purchaseButton, priceText, purchase);
}

void PopupDailySpinGolden::OnCreate() {
    PopupDailySpin::OnCreate();
    purchaseButton->clicked.Add(this, &PopupDailySpinGolden::BuySpin);
    const auto updateButtons = [this] {
        if (GetObject().IsActive() && !IsTurning() && !isAskingBeforeClosing) ShowReadyButtons();
    };
    GetSetting().refreshDailySpin.Add(*this, updateButtons);   // a late payment may arrive while the popup is open
    DataFramework::Get<IAPHandler>()->initialized.Add(*this, updateButtons);   // so may the price
}

// Prepares the golden wheel, for which players have to pay. In some events, a smaller wheel turns inside of it and multiplies the
// prize.
void PopupDailySpinGolden::UpdatePopup(const PopupData& newData) {
    const LuckyWheel* event = GetSetting().GetCurrentConfig();   // null if there is no event
    isAskingBeforeClosing = false;
    ticketId = event ? event->goldenRewardActivation : "";   // the bundle that players buy to spin this wheel
    // Shows the price of that bundle, among other things. Throws an exception if there is no event.
    PopupDailySpin::UpdatePopup(newData);
    const bool hasInnerWheel = event->goldenMultiplierEnable;
    multiplierSpin->GetObject().SetActive(hasInnerWheel);
    hub->SetActive(!hasInnerWheel);   // covers the middle of the golden wheel
    if (!hasInnerWheel) return;
    // This already decides which factor the player will win, so it can be reported now.
    multiplierSpin->Prepare(SpinDraw(shownWheel, GetSetting().GetSeed(Wheel::Multiplier)));
    const SpinDraw& draw = multiplierSpin->GetDraw();
    // Analytics expects the inner wheel as a free spin, although the player pays for both wheels together.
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

// Returns the text below the golden wheel. It says how much gold the player can win.
std::string PopupDailySpinGolden::GetBottomText() const {
    const SpinDraw& draw = wheel->GetDraw();
    // The wedge with the jackpot. If the wheel has no jackpot, jackpotIndex is 0, and this is just the first wedge.
    const auto& wedge = draw.wedges[draw.jackpotIndex];
    if (!wedge) return "";   // that wedge has no prize
    const auto prize = GetConfiguration().GetBundleById(wedge->bundleId);
    return prize ? Translate("pu_spin_golden_text_bottom2", prize->GetGold()) : "";
}

// Reports the spin to analytics. An inner wheel is reported like a spin of the free wheel.
void PopupDailySpinGolden::ReportTurn(const std::string& action) const {
    if (action == "Spin") GetSetting().ReportStep("SpinWheelGoldenSpinScreenActiveView");
    GetSetting().ReportStep("SpinWheelGoldenSpinScreen" + action);
    if (GetWheels().size() > 1) PopupDailySpin::ReportTurn(action);
}

// --- Paying for the spin

// Shows the buttons of the golden wheel before it turns. The player has to buy a spin for money before they can start the wheel.
void PopupDailySpinGolden::ShowReadyButtons() {
    const bool hasPaid = GetSetting().GetPurchasedGoldenSpin();
    if (hasPaid) return ShowButtons({spinButton, spinHelpButton});   // the player can't leave before they have used this spin
    const auto ticket = GetConfiguration().GetBundleById(ticketId);
    // The phone's store knows the price. `product` is null as long as the store hasn't answered.
    const auto* product = ticket ? DataFramework::Get<IAPHandler>()->GetProduct(ticket->productId) : nullptr;
    purchaseButton->SetInteractable(product != nullptr);
    priceText->SetPlainText(product ? ProductMetadataExtension::GetUserLocalizedPriceString(product->metadata) : "…");
    ShowButtons({purchaseButton, spinHelpButton, spinCloseButton});
}

void PopupDailySpinGolden::BuySpin() {
    GetSetting().ReportStep("SpinWheelGoldenSpinScreenPurchaseButtonClick");
    purchase->BuyProduct(ticketId, {}, [this](const Bundle&) {
        // The button that starts the wheel has appeared a moment ago, because a spin is paid now. But the wheel starts by itself.
        spinButton->GetObject().SetActive(false);
        Turn();
    });
}

// --- Closing the popup

// Asks the player whether they really want to leave. They can't leave during a spin, or before they have used a spin that they have
// paid for.
void PopupDailySpinGolden::OnCloseButton() {
    const bool mustSpin = IsTurning() || GetSetting().GetPurchasedGoldenSpin();
    if (mustSpin || isAskingBeforeClosing || FTUEManager::GetInstance()->IsRunningFTUE<SpinFTUE>()) return;
    Commands::RunOn(AskBeforeClosing(), *this);
}

// Called when the player closes the golden wheel without having bought a spin. Asks whether they really want to leave.
CommandEnumerator PopupDailySpinGolden::AskBeforeClosing() {
    isAskingBeforeClosing = true;
    ShowButtons({spinHelpButton, spinCloseButton});   // no price behind the question
    GetSetting().ReportStep("SpinWheelGoldenSpinScreenClose");
    const auto isLeaving = std::make_shared<bool>(false);
    SpinWheelChoiceData data;
    data.onClickClose = [this, isLeaving] {
        // The phone's store may just have confirmed an earlier payment. In that case, the player can spin now, and has to stay.
        if (GetSetting().GetPurchasedGoldenSpin()) return;
        *isLeaving = true;
        GetSetting().ReportStep("SpinWheelGoldenSpinScreenClosePopupClickYes");
        Leave();   // this popup disappears together with the question
    };
    co_yield PopupManager::GetInstance().ShowPopupAndWait<PopupSpinWheelSkipGolden>(data);
    isAskingBeforeClosing = false;
    if (*isLeaving) co_return;
    GetSetting().ReportStep("SpinWheelGoldenSpinScreenClosePopupClickNo");   // also if they wanted to leave, but have to stay
    ShowReadyButtons();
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
    GetSetting().UpdateSpinLeftToday();   // updates the button on the map, where the player can open this wheel again
    ClosePopup();
}

}  // namespace Corvex::Zuzivaz
