#include "game/play/popups/PopupContinue.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/input/Input.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IBannerAdIntegration.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/OOMWithExtraBoosterManager.h"
#include "game/events/microevents/ActiveMicroEvents.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/StringExtensions.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/hud/PowerUpManager.h"
#include "game/play/popups/HardLook.h"
#include "game/play/popups/LiftIntoView.h"
#include "game/play/popups/LosingContentArea.h"
#include "game/play/popups/LostHeart.h"
#include "game/play/popups/OOMBoostersLayoutContainer.h"
#include "game/play/popups/OfferPages.h"
#include "game/play/popups/PopupBoosterSale.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/events/BoostersQuickSalesSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/purchases/VirtualGoodsHandler.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/PowerUpTutorials.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsContinueData;
using AnalyticsDataDispatching::AnalyticsDataDispatcher;
using AnalyticsDataDispatching::AnalyticsItemReceivedData;
using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(PopupContinue)
REGISTER_COMPONENT(PopupContinueNoShuffle)

namespace {

constexpr float offersHeight = 390;          // includes the link to the terms of use, which is below the offers
constexpr double openingDuration = 0.2;      // seconds until the price can be read
constexpr double fadeDuration = 0.15;
constexpr double readingDuration = 0.2;      // until the player can answer the second question
constexpr float lockDuration = 2 * fadeDuration + readingDuration;

// Describes how the popup offers a type of power-up. `header` and `text` are the keys of translated texts.
struct PowerUpOffer {
    SpecialType type;
    const char* picture;
    const char* header;
    const char* text;
    PopupShopReason shopReason;   // reported if the shop opens because the player doesn't have enough gold
};
constexpr PowerUpOffer powerUpOffers[] = {
    {SpecialType::Bomb, "level/continue_bomb", "game_outOfMoves", "ftue_continue_bomb", PopupShopReason::ContinueBomb},
    {SpecialType::Shuffle, "level/continue_shuffle", "game_outOfMoves", "ftue_continue_shuffle", PopupShopReason::ContinueShuffle},
    {SpecialType::Time, "level/continue_time", "game_outOfTime", "pu_continue_time", PopupShopReason::ContinueTime},
};
const PowerUpOffer& FindPowerUpOffer(SpecialType type) { return *std::ranges::find(powerUpOffers, type, &PowerUpOffer::type); }

OOMWithExtraBoosterManager& GetBoosters() { return *DataFramework::Get<OOMWithExtraBoosterManager>(); }

}  // namespace

void PopupContinue::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    AUTHORED(fields, headerText, descriptionText, tilesLeftText, goldLeftText, teddiesLeftText, trunksLeftText, continueText,
             amountText, soldText, timeText, offerImage, continueButton, declineButton, countdownGO, losingContentArea, look,
             oomBoosters);
}

void PopupContinue::OnCreate() {
    PopupBase::OnCreate();
    continueButton->clicked.Add(this, &PopupContinue::OnPowerUpButtonPressed);
    declineButton->clicked.Add(this, &PopupContinue::OnDeclined);
    GetPlayer().GetConsumables().powerUpChanged.Add(*this, [this](auto&) {
        if (IsActiveAndEnabled() && !closing) ShowOffer();   // the player may have bought power-ups in the shop
    });
}

// Shows which power-up can save the level, what it costs, what is left to do, and what the player loses otherwise. Players who are
// out of moves ("OOM") may also get boosters together with the power-up.
void PopupContinue::UpdatePopup(const PopupData& newData) {
    data = Expect<ContinuePUData>(newData);
    if (!data) throw std::invalid_argument("PopupContinue needs ContinuePUData");
    onBackButton = [this] { OnDeclined(); };
    closing = false;
    DataFramework::Get<Ads::IAdProvider>()->GetBanner().Hide();
    const PowerUpOffer& offered = FindPowerUpOffer(data->specialType);
    headerText->SetText(Translate(offered.header));
    descriptionText->SetText(Translate(offered.text));
    offerImage->SetSprite(Engine::Sprite::Find(offered.picture));
    ShowGoals();
    look->AdaptTo(data->level.get(), data->levelContext.get());   // hard levels have other pictures
    oomBoosters->SetBoosters(ComesWithBoosters() ? GetBoosters().GetBoosterNames() : std::vector<std::string>());
    ShowStakes();

    const auto duration = GetConfiguration().ui.continuePopup.continueShowDuration.GetTimeSpan();
    const bool isTeaching = StartFTUE();
    remainingTime = isTeaching ? 0 : std::chrono::duration<double>(duration).count();   // no countdown during a tutorial
    countdownGO->SetActive(remainingTime > 0);
    ShowOffer();
    purchaseGuard.OnPriceShown(openingDuration);   // players can't read the price before the popup has opened
    offerRecord = std::make_shared<AnalyticsContinueData>(MakeRecord());
    DataFramework::Get<AnalyticsDataDispatcher>()->FireContinueShown(*offerRecord);
}

// Shows how many tiles are left for each goal. The number of ordinary tiles is hidden if there are other goals.
void PopupContinue::ShowGoals() {
    const bool hasOther = data->goldGoalTilesLeft + data->teddyGoalTilesLeft + data->trunksLeft > 0;
    const std::pair<Engine::Text&, int> goals[] = {{*tilesLeftText, hasOther ? 0 : data->matchGoalTilesLeft},
                                                   {*goldLeftText, data->goldGoalTilesLeft},
                                                   {*teddiesLeftText, data->teddyGoalTilesLeft},
                                                   {*trunksLeftText, data->trunksLeft}};
    for (const auto& [text, left] : goals) {
        text.SetText(Translate("pu_continue_tilesLeft", left));
        text.GetTransform().GetParent()->GetObject().SetActive(left > 0);
    }
}

void PopupContinue::ShowStakes() { losingContentArea->Prepare(*data, /*isLevelLost=*/false); }

// Updates what the player would lose, because events may have ended while the game was in the background.
void PopupContinue::OnFocus(bool hasFocus) {
    if (hasFocus && !closing) ShowStakes();
}

// Starts the tutorial about continuing with this type of power-up, unless the player has already seen it. Returns true if it has
// started. During the tutorial, a shuffle is free. A bomb is only free for new players.
bool PopupContinue::StartFTUE() {
    isFree = false;
    const std::string type = Engine::ToName(data->specialType);
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    if (tutorials.HasPlayedFTUE<ContinueFTUE>(type)) return false;
    const bool isNewPlayer = !tutorials.HasPlayedFTUE<HintFTUE>();   // hints are explained in one of the first levels
    const bool givesPowerUp =
        data->specialType == SpecialType::Shuffle || (data->specialType == SpecialType::Bomb && isNewPlayer);
    const bool hasBegun = tutorials.TryStartFTUE<ContinueFTUE>(
        [&](ContinueFTUE& tutorial) { tutorial = {continueButton, data->specialType, givesPowerUp}; }, type);
    isFree = hasBegun && givesPowerUp;
    return hasBegun;
}

// Describes the offer for analytics.
AnalyticsContinueData PopupContinue::MakeRecord() const {
    AnalyticsContinueData record;
    record.SetType(Engine::ToName(data->specialType)).SetUsedCount(data->continueUsedCount).SetShownCount(data->continueShownCount);
    record.SetPowerUpAmount(GetStock()).SetCosts(shownOffer ? shownOffer->price : 0).SetFTUEMode(isFree);
    if (ComesWithBoosters()) GetBoosters().AddAnalyticsData(record);   // may replace the price that was set above
    record.SetTilesLeft(data->tilesLeft)
        .SetMatchGoalTilesLeft(data->matchGoalTilesLeft)
        .SetTeddyGoalTiles(data->teddyGoalTilesLeft);
    record.SetGoldGoalTiles(data->goldGoalTilesLeft).SetTrunksLeft(data->trunksLeft).SetMatchesDone(data->matchesDone);
    record.SetRoundId(data->roundId);
    if (data->gameController) record.SetLevelSeed(data->gameController->GetSeed().seed);
    // Some players who are out of moves (OOM) also see offers for money in this popup.
    if (!data->immediateOfferGroups.empty()) record.SetFromOOMOffer(true);
    return record;
}

int PopupContinue::GetStock() const {
    const bool isInStock = UserConsumables::GetPowerUpGoodType(data->specialType).has_value();
    return isInStock ? GetPlayer().GetConsumables().GetPowerUpAmount(data->specialType) : 0;
}

// Returns the button of the offered power-up in the bar below the board.
Engine::Handle<PowerUpBase> PopupContinue::GetPowerUp() const {
    switch (data->specialType) {
        case SpecialType::Bomb: return data->powerUpManager->GetBomb();
        case SpecialType::Shuffle: return data->powerUpManager->GetShuffle();
        default: return nullptr;   // extra time has no button there
    }
}

// Returns the bundle that the player buys to continue: extra time, or a power-up. Power-ups are sold as in the bar below the board,
// unless the event BoosterSale has another bundle.
std::optional<Bundle> PopupContinue::FindBundle() const {
    const auto powerUp = GetPowerUp();
    if (!powerUp) {   // extra time
        const std::string productId = GetConfiguration().ui.continuePopup.GetProduct(data->continueUsedCount);
        return GetConfiguration().GetBundleById(productId);   // the bundle has the same ID as its product
    }
    // Extra boosters may come with a shuffle, for a special price. The player then gets a single shuffle, not several. The boosters
    // aren't part of the bundle: PowerUpPlayback adds them to the board after the shuffle.
    const bool hasSpecialPrice = GetPriceWithExtraBoosters() > 0;
    if (hasSpecialPrice) {
        const Product* singleShuffle = GetConfiguration().GetBaseProduct(powerUp->GetGoodType());
        return singleShuffle ? GetConfiguration().GetBundleByProductId(singleShuffle->id) : std::nullopt;
    }
    const std::string idOnSale = PopupBoosterSale::GetBundleIdOnSale(powerUp->GetGoodType());
    return idOnSale.empty() ? powerUp->GetBundle() : GetConfiguration().GetBundleById(idOnSale);
}

// Returns what the player can buy now to continue, with its price.
std::optional<GoldOffer> PopupContinue::GetOffer() const {
    auto bundle = FindBundle();
    const Product* product = bundle ? GetConfiguration().GetProductById(bundle->productId) : nullptr;
    if (product) {
        const int price = GetPrice(*bundle, *product);
        return GoldOffer{std::move(*bundle), price};
    }
    Engine::Log::Warning("no product to continue a level with {}", Engine::ToName(data->specialType));
    return {};
}

bool PopupContinue::ComesWithBoosters() const {
    return data->specialType == SpecialType::Shuffle && GetBoosters().IsOOMWithExtraBoosterEnabled();
}

int PopupContinue::GetPriceWithExtraBoosters() const { return ComesWithBoosters() ? GetBoosters().GetOverridePrice() : 0; }

int PopupContinue::GetPrice(const Bundle& bundle, const Product& product) const {
    if (GetPriceWithExtraBoosters() > 0) return GetPriceWithExtraBoosters();
    const bool isOnSale = GetPlayer().GetProgress().GetEvent<BoostersQuickSalesSetting>().IsSaleActive(data->specialType);
    return ActiveMicroEvents::GetPrice(bundle, product.price, isOnSale);
}

// Shows how many power-ups the player has, or what they would buy. The button shows the price, or "Continue" if it costs no gold.
// Returns true if the offer has changed since the last call.
bool PopupContinue::ShowOffer() {
    const auto before = std::exchange(shownOffer, HasToBuy() ? GetOffer() : std::nullopt);
    const auto good = UserConsumables::GetPowerUpGoodType(data->specialType);
    const auto toText = [](int amount) { return amount > 0 ? fmt::format("x{}", amount) : ""; };
    amountText->SetText(toText(isFree ? 1 : GetStock()));
    soldText->SetText(toText(shownOffer && good ? shownOffer->bundle[*good] : 0));
    soldText->GetTransform().GetParent()->GetObject().SetActive(!soldText->GetText().empty());
    const bool costsGold = shownOffer && shownOffer->price > 0;
    continueText->SetText(costsGold ? Extension::StringExtensions::AsGoldCoinString(shownOffer->price, /*inFront=*/true)
                                    : Translate("pu_continue_yes"));
    const bool hasChanged = shownOffer != before;
    if (hasChanged) purchaseGuard.OnPriceShown();   // ignores taps that began before the player could notice the new price
    return hasChanged;
}

// If the player has no moves or no time left in a level, this popup offers to continue with a power-up, usually for gold. Counts
// down the seconds that they have to decide. When the time is over, the level is lost.
void PopupContinue::OnUpdate() {
    // Notices when touches begin. A touch that began before the player could see the price mustn't buy anything.
    purchaseGuard.Update();
    const bool hasCountdown = remainingTime > 0;   // there is none during a tutorial
    const bool isBehindOtherPopup = PopupManager::GetInstance().GetCurrentPopup().Get() != this;   // for example behind the shop
    if (!hasCountdown || closing || isBehindOtherPopup || IsBusy()) return;

    remainingTime = std::max(remainingTime - Engine::Clock::GetDelta(), 0.0);
    timeText->SetText(fmt::to_string(static_cast<int>(std::ceil(remainingTime))));
    if (remainingTime == 0) GiveUp();
}

// Continues the level with a power-up that the player has, or buys one. If the offer has changed since it was displayed, only shows
// the new price, and the player has to press the button again.
void PopupContinue::OnPowerUpButtonPressed() {
    if (closing || IsBusy()) return;
    if (!purchaseGuard.HasPlayerSeenPrice()) return;   // the tap began before the player could read the price
    const bool hasChanged = ShowOffer();
    if (hasChanged) return;
    closing = true;
    if (HasToBuy()) Buy();
    else TriggerPowerUp(/*isBought=*/false);
}

// Buys the power-up and continues the level. If the player doesn't have enough gold, the shop opens, and this popup stays open.
void PopupContinue::Buy() {
    bool isPaid = true;   // without an offer in the configuration, continuing is free
    if (shownOffer) {
        const PopupShopReason shopReason = FindPowerUpOffer(data->specialType).shopReason;
        const int fireflies = data->watermarksInLevel;   // for analytics: there may be a small task to collect them
        isPaid = DataFramework::Get<VirtualGoodsHandler>()->BuyOrShowShop(*shownOffer, ItemReceivedReason::BuyPowerUp, shopReason,
                                                                          /*afterShop=*/{}, fireflies);
    }
    closing = isPaid;
    if (isPaid) TriggerPowerUp(/*isBought=*/true);
}

// Takes the power-up from the player's stock, even if they have just bought it. Extra time is never in stock, because it is used at
// once. Analytics also gets the number of fireflies ("watermarks") in the level, which the player can collect in a micro event
// ("ME").
void PopupContinue::TakeFromStock(bool isBought) {
    if (GetStock() < 1) return;
    const auto reason = isBought ? ItemReceivedReason::ContinueBuyPowerUp : ItemReceivedReason::ContinueConsumePowerUp;
    AnalyticsItemReceivedData record(ItemAction::Use, reason, ItemReceivedReasonGroup::ContinuePU);
    if (data->watermarksInLevel >= 1) record.SetMEWatermarksInLevel(data->watermarksInLevel);
    const UserConsumables::Goods debits = {{*UserConsumables::GetPowerUpGoodType(data->specialType), 1}};
    GetPlayer().GetConsumables().UpdateVirtualGoods(record, /*bundle=*/nullptr, debits);
}

// Uses the power-up, reports that to analytics, and continues the level.
void PopupContinue::TriggerPowerUp(bool isBought) {
    closing = true;
    const auto usedOffer = shownOffer ? shownOffer : GetOffer();   // analytics needs a price even if the player had the power-up
    if (!isFree) TakeFromStock(isBought);
    // For analytics: how often the player has continued this level. Power-ups of different kinds are counted separately.
    int useCount = data->continueUsedCount + 1;
    if (const auto powerUp = GetPowerUp()) {
        ++powerUp->continueUseCount;
        useCount = powerUp->continueUseCount;
        // The next power-up costs more, even if the player already owned this one. Only gifts from tutorials don't count.
        const bool raisesPrice = !isFree;
        if (raisesPrice) powerUp->SetBoughtCount(powerUp->GetBoughtCount() + 1);
        powerUp->ShowStock();   // on the button below the board
    }
    offerRecord->SetCosts(usedOffer ? usedOffer->price : 0).SetUsedCount(useCount).SetPowerUpAmount(GetStock());
    AddAcceptedScreen(*offerRecord);
    DataFramework::Get<AnalyticsDataDispatcher>()->FireContinueUsed(*offerRecord);
    onLeaving = [data = data] {
        data->gameController->ShowBannerAd();
        data->gameController->OnContinueAccepted(data->specialType);
    };
    Close();
}

// Called when the player wants to give up. They may be asked once more.
void PopupContinue::OnDeclined() {
    if (closing || IsBusy()) return;
    const bool isAskedAgain = ShowFinalWarning();
    if (!isAskedAgain) GiveUp();
}

// Called when the player has given up, or hasn't decided in time. The level is then lost. GameController is told as soon as this
// popup starts to close, because it opens the popup that follows.
void PopupContinue::GiveUp() {
    if (std::exchange(closing, true)) return;
    DataFramework::Get<AnalyticsDataDispatcher>()->FireContinueDeclined(*offerRecord);
    onLeaving = [data = data] { data->gameController->OnContinueDeclined(); };
    Close();
}

// The level gets the player's decision as soon as the popup starts to close.
void PopupContinue::OnLeaving() {
    PopupBase::OnLeaving();
    const auto report = std::exchange(onLeaving, nullptr);
    if (report) report();
}

// --- PopupContinueNoShuffle

void PopupContinueNoShuffle::Describe(Engine::Fields& fields) {
    PopupContinue::Describe(fields);
    AUTHORED(fields, heart, offers);
}

// Shows further offers that include a shuffle, below the popup's panel. If the player tries to give up, a second screen shows what
// they would lose.
void PopupContinueNoShuffle::UpdatePopup(const PopupData& newData) {
    isSecondScreen = false;
    descriptionText->SetAlpha(1);
    PopupContinue::UpdatePopup(newData);
    offers->Show(GetData().immediateOfferGroups);
    const Engine::Transform& panel = look->GetTransform();
    const float heightBelowPanel = GetData().immediateOfferGroups.empty() ? 0 : offersHeight;
    LiftIntoView(GetTransform(), panel, heightBelowPanel);
}

// Shows what the player loses by giving up: a life, and perhaps things from events. The first screen has offers instead of the list
// of these things. Players who would lose some of them see the list on a second screen, when they try to give up.
void PopupContinueNoShuffle::ShowStakes() {
    PopupContinue::ShowStakes();
    const bool hasSecondScreen = losingContentArea->NeedsWarning();
    heart->costsLife = GetData().costsLife;
    heart->GetObject().SetActive(isSecondScreen || !hasSecondScreen);   // the lost life is always on the last screen
    if (!isSecondScreen) losingContentArea->GetObject().SetActive(false);
}

void PopupContinueNoShuffle::OnDisable() {
    offers->ReturnOffers();
    PopupContinue::OnDisable();
}

bool PopupContinueNoShuffle::IsBusy() const { return offers->IsBuying() || warning.IsRunning(); }

void PopupContinueNoShuffle::AddAcceptedScreen(AnalyticsContinueData& record) const {
    record.SetShuffleAcceptance(isSecondScreen ? 2 : 1);
}

// Players who would lose more than a life see the list of losses first, and have to give up a second time.
bool PopupContinueNoShuffle::ShowFinalWarning() {
    if (isSecondScreen || !losingContentArea->NeedsWarning()) return false;
    isSecondScreen = true;
    LockWhileArriving(lockDuration);   // a double tap mustn't answer the second question, too
    warning = Commands::RunOn(ReplaceOffersWithStakes(), *this);
    return true;
}

// This popup offers the player to continue a level. If they decline, it asks once more, and warns them what they would lose with
// the level, for example progress in an event. There is no room for the warning and the offers, so the offers disappear.
CommandEnumerator PopupContinueNoShuffle::ReplaceOffersWithStakes() {
    co_yield Commands::Parallel(Commands::AlphaTo(offers->GetComponent<Engine::CanvasGroup>(), 0, fadeDuration),
                                Commands::AlphaTo(descriptionText, 0, fadeDuration));
    offers->GetObject().SetActive(false);
    descriptionText->SetText(Translate("pu_continue_warning"));
    ShowStakes();   // what the player would lose
    co_yield Commands::AlphaTo(descriptionText, 1, fadeDuration);
    co_yield Commands::WaitForSeconds(readingDuration);
    // A finger may already be on a button. It mustn't answer the new question when it is lifted.
    Engine::Input::Cancel();
    co_yield Commands::WaitForFrames(1);   // Cancel() only takes effect in the next frame
}

}  // namespace Corvex::Zuzivaz
