#include "game/store/piggybank/PopupPiggyBankOverview.h"

#include "engine/input/Input.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IRewardedAdIntegration.h"
#include "game/ads/buttons/RewardedAdButton.h"
#include "game/analytics/records/AppRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/PiggySaleSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/piggybank/PiggyBankManager.h"
#include "game/store/piggybank/PiggyBankStatusIcon.h"
#include "game/store/piggybank/PopupPiggyBankSale.h"
#include "game/store/purchases/ProductMetadataExtension.h"
#include "game/store/purchases/StorePurchase.h"

namespace Corvex::Zuzivaz {

using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupPiggyBankOverviewInProgress)
REGISTER_COMPONENT(PopupPiggyBankOverviewFull)

namespace {

PiggyBankManager& GetBank() { return *DataFramework::Get<PiggyBankManager>(); }
const UserInterface::PiggyBank& GetRules() { return DataFramework::Get<GameConfigBehaviour>()->GetUI().piggyBank; }
int GetGold() { return GetPlayer().GetConsumables().GetPiggyBankGold(); }
bool IsOnSale() { return GetPlayer().GetProgress().GetEvent<PiggySaleSetting>().GetCurrentSale(); }

}  // namespace

// --- PopupPiggyBankOverviewBase

PopupBase& PopupPiggyBankOverviewBase::GetPopupForStatus() {
    const bool isFull = GetBank().GetCurrentStatus() == PiggyBankManager::Status::Full;
    if (isFull) return PopupManager::GetInstance().TakePopup<PopupPiggyBankOverviewFull>();
    return PopupManager::GetInstance().TakePopup<PopupPiggyBankOverviewInProgress>();
}

void PopupPiggyBankOverviewBase::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, priceButtonLabel, purchaseButton, breakRewardBubbleSale, breakRewardTextSaleOld, breakRewardTextSaleNew,
                purchase);
}

void PopupPiggyBankOverviewBase::OnCreate() {
    PopupBase::OnCreate();
    purchaseButton->clicked.Add(*this, [this] { OnPurchasePressed(); });
}

ErrorType PopupPiggyBankOverviewBase::CheckOpenConditions(const PopupData&) {
    return GetBreakLocalizedPrice().empty() ? ErrorType::UnknownProductMeta : ErrorType::None;
}

std::string PopupPiggyBankOverviewBase::GetBreakLocalizedPrice() {
    const auto price = DataFramework::Get<IAPHandler>()->GetProductMeta(GetRules().productId);
    return price ? ProductMetadataExtension::GetUserLocalizedPriceString(*price) : "";
}

// This popup shows the current sale, so the sale needn't be announced again.
void PopupPiggyBankOverviewBase::OnEnable() {
    PopupBase::OnEnable();
    if (IsOnSale()) PopupPiggyBankSale::shownThisSession = true;
    shownGold = GetBank().GetPurchaseGold();
    UpdateTexts();
}

// The amount of gold can change while the popup is open, for example when a sale ends. Then shows the new amount, and returns true.
bool PopupPiggyBankOverviewBase::UpdateIfChanged() {
    const int gold = GetBank().GetPurchaseGold();
    if (gold == shownGold || gold < 1) return false;   // after a purchase there is no gold left, and the popup closes
    shownGold = gold;
    UpdateTexts();
    Engine::Input::CoverScreen();   // a tap in the last moment of a sale was meant for the old amount, and buys nothing
    return true;
}

// Called when the popup isn't used any more. The configuration can let it open by itself. If the player has then left the gold in
// the piggy bank, ConfirmAutoPopup() prevents that it does so again, until the bank has been emptied.
void PopupPiggyBankOverviewBase::ReturnToPool() {
    const bool isEmpty = GetGold() < 1;
    if (isEmpty) {
        DeConfirmAutoPopup();
    } else if (HasOpenedByItself()) {
        ConfirmAutoPopup();
    }
    PopupBase::ReturnToPool();
}

void PopupPiggyBankOverviewBase::FillViewAnalytics(AnalyticsDataDispatching::AnalyticsNavigationData& data) {
    data.GetDataDict()["piggyBankGold"] = GetGold();
}

// If the amount has just changed, this tap only updates the popup. The player can then see the new amount before they buy it.
void PopupPiggyBankOverviewBase::OnPurchasePressed() {
    const bool hasChanged = UpdateIfChanged();
    if (hasChanged) return;
    if (GetGold() < 1) return Close();
    GetBank().Buy(*purchase);
}

// --- PopupPiggyBankOverviewInProgress

void PopupPiggyBankOverviewInProgress::Describe(Engine::Fields& fields) {
    PopupPiggyBankOverviewBase::Describe(fields);
    LIST_FIELDS(fields, piggyBankIcon, purchaseButtonBackground, purchaseButtonGreenBgSprite, purchaseButtonGrayBgSprite,
                fontStyleGreen, fontStyleGrey, headerText, explanationText);
}

// This popup shows a piggy bank that isn't full yet. The player can pay money to break it, and gets the gold in it. But this is
// only possible if it contains a certain amount (isPurchasable).
void PopupPiggyBankOverviewInProgress::UpdateTexts() {
    const bool isPurchasable = GetBank().IsPurchasable();
    piggyBankIcon->ForceUpdate(GetGold(), GetRules().maxGoldPurchase, /*showMaxNotifications=*/false, /*isInMap=*/false);
    purchaseButtonBackground->SetSprite(isPurchasable ? purchaseButtonGreenBgSprite : purchaseButtonGrayBgSprite);
    priceButtonLabel->SetFont(isPurchasable ? fontStyleGreen : fontStyleGrey);
    priceButtonLabel->SetText(GetBreakLocalizedPrice() + " " + Translate("pu_piggyBankOverviewFull_breakOnly"));
    headerText->SetText(Translate(isPurchasable ? "pu_pb_overview_purchasable_header" : "pu_pb_overview_not_purchasable_header"));
    explanationText->SetText(isPurchasable ? Translate("pu_pb_overview_purchasable_text")
                                           : Translate("pu_pb_overview_not_purchasable_text", GetRules().minGoldPurchase));

    // During a sale, the player gets more gold than there is in the piggy bank. A bubble announces the sale, and shows both amounts
    // if the player can already buy the gold.
    breakRewardBubbleSale->SetActive(IsOnSale());
    breakRewardTextSaleOld->GetObject().SetActive(isPurchasable);
    breakRewardTextSaleOld->SetText(fmt::to_string(GetGold()));
    const std::string sale = Translate("pu_piggyBankOverviewFull_sale");
    breakRewardTextSaleNew->SetText(isPurchasable ? fmt::format("{}\n{}", sale, GetBank().GetPurchaseGold()) : sale);
}

void PopupPiggyBankOverviewInProgress::OnPurchasePressed() {
    if (GetBank().IsPurchasable()) return PopupPiggyBankOverviewBase::OnPurchasePressed();
    PopupManager::GetInstance().ShowToast(Translate("toast_piggyNotFullEnough", GetRules().minGoldPurchase));
}

// --- PopupPiggyBankOverviewFull

void PopupPiggyBankOverviewFull::Describe(Engine::Fields& fields) {
    PopupPiggyBankOverviewBase::Describe(fields);
    LIST_FIELDS(fields, adManager, shakeSection, breakRewardBubble, shakeButton, explanationText, shakeButtonText, shakeRewardText,
                breakRewardText, pig, smallFontSize, bigFontSize);
}

// Players can watch a video to shake the full piggy bank, so the popup changes when a video becomes available.
void PopupPiggyBankOverviewFull::OnCreate() {
    PopupPiggyBankOverviewBase::OnCreate();
    adManager->onStateChange.Add(*this, [this] {
        // While the pig shakes after the video, the bank is already empty. But the popup keeps showing the old amount of gold.
        if (GetGold() > 0) UpdateTexts();
    });
    shakeButton->clicked.Add(this, &PopupPiggyBankOverviewFull::OnShakePressed);
}

void PopupPiggyBankOverviewFull::OnEnable() {
    PopupPiggyBankOverviewBase::OnEnable();
    DataFramework::Get<Ads::IAdProvider>()->GetRewarded().LoadAd();
}

// This popup shows a full piggy bank. The player can pay money to break it, and gets all of its gold. Or they watch a video to
// shake it: then a few coins fall out, and the rest of the gold is lost.
void PopupPiggyBankOverviewFull::UpdateTexts() {
    const bool isVideoLoaded = adManager->GetAdLoadingState() == RewardedAdLaodingState::Loaded;
    const bool canShake = isVideoLoaded && GetBank().CanShake();
    ShowShakeSection(canShake);
    const std::string price = GetBreakLocalizedPrice();
    priceButtonLabel->SetText(canShake ? Translate("pu_piggyBankOverviewFull_break", price)
                                       : price + " " + Translate("pu_piggyBankOverviewFull_breakOnly"));
    priceButtonLabel->maxSize = canShake ? smallFontSize : bigFontSize;

    // During a sale, the player gets more gold than there is in the piggy bank. Another bubble then shows both amounts.
    const bool isOnSale = IsOnSale();
    breakRewardBubble->SetActive(!isOnSale);
    breakRewardBubbleSale->SetActive(isOnSale);
    breakRewardText->SetText(fmt::to_string(GetGold()));
    breakRewardTextSaleOld->SetText(fmt::to_string(GetGold()));
    breakRewardTextSaleNew->SetText(fmt::format("{}\n{}", Translate("pu_piggyBankOverviewFull_sale"), GetBank().GetPurchaseGold()));
}

// Players can watch a video to shake a full piggy bank, and a few coins fall out. Shows the part of the popup that offers this, or
// hides it if there is no video. It contains the button, and the number of coins.
void PopupPiggyBankOverviewFull::ShowShakeSection(bool canShake) {
    const bool appearsNow = canShake && !shakeSection->IsActiveSelf();
    if (appearsNow) adManager->ReportButtonShown(AdPlacement::MainMenu, RewardedVideoType::PiggyBankShake);   // for analytics
    shakeSection->SetActive(canShake);
    explanationText->SetText(Translate(canShake ? "pu_pb_full_text" : "shop_piggy_message"));   // also visible without a video
    shakeButtonText->SetText(Translate(canShake ? "pu_piggyBankOverviewFull_shake" : "pu_piggyBankOverviewFull_shakeUnvailable"));
    shakeRewardText->SetText(fmt::to_string(GetRules().coinsShakeReward));
}

// Starts the video. The coins are granted as soon as the player has earned them, but the piggy bank shakes after the video.
void PopupPiggyBankOverviewFull::OnShakePressed() {
    adManager->ReportButtonClick(AdPlacement::MainMenu, RewardedVideoType::PiggyBankShake);
    if (adManager->GetAdLoadingState() != RewardedAdLaodingState::Loaded || adManager->IsLoadingAd()) return;
    // `adManager` is a part of this popup, so `this` still exists when it calls the second function.
    adManager->StartAd(RewardedVideoType::PiggyBankShake, [] { GetBank().Shake(); }, [this](bool isRewarded) {
        if (isRewarded && GetObject().IsActive()) ShowShaking();
    });
}

// Shakes the piggy bank, and then shows the coins, which have already been granted. This popup's onClose is called when the player
// has seen them.
void PopupPiggyBankOverviewFull::ShowShaking() {
    constexpr int shakeCount = 5;
    constexpr double secondsPerTurn = 0.08;
    SetButtonsInteractable(false);
    const auto turnTo = [this](float degrees) {
        return Commands::RotateToZ(pig, degrees, secondsPerTurn, {}, /*isLocalSpace=*/true);
    };
    const auto showCoins = [this] {
        SetButtonsInteractable(true);
        auto afterCoins = std::exchange(onClose, nullptr);
        ClosePopup();
        GetBank().ShowShakenGold(std::move(afterCoins));
    };
    Commands::RunOn(Commands::Sequence(Commands::Repeat(shakeCount, turnTo(12), turnTo(-12)), turnTo(0), Commands::Do(showCoins)),
                    *this);
}

}  // namespace Corvex::Zuzivaz
