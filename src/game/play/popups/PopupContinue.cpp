#include "game/play/popups/PopupContinue.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/graphics/Canvas.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/ads/IAdProvider.h"
#include "game/ads/IBannerAdIntegration.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/analytics/records/LevelFeatureRecords.h"
#include "game/board/model/TileModels.h"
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
#include "game/play/hud/TimeEffects.h"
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
#include "game/store/purchases/PurchaseGuard.h"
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
constexpr double fadeDuration = 0.15;
constexpr float lockDuration = 0.5f;         // until the player can answer the second question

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

// Other bundles may contain several shuffles. The base product of a good always stands for a single one.
std::optional<Bundle> FindSingleShuffle() {
    const Product* baseProduct = GetConfiguration().GetBaseProduct(GoodType::PowerUpShuffle);
    return baseProduct ? GetConfiguration().GetBundleByProductId(baseProduct->id) : std::nullopt;
}

}  // namespace

void PopupContinue::Describe(Engine::Fields& fields) {
    PopupBase::Describe(fields);
    LIST_FIELDS(fields, headerText, descriptionText, tilesLeftText, goldLeftText, teddiesLeftText, trunksLeftText, continueText,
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

// Called when the player has no moves or no time left in a level. The popup offers a power-up with which they can continue. It also
// shows which goals are left, and what the player loses if they give up. They have to decide within some seconds.
void PopupContinue::UpdatePopup(const PopupData& newData) {
    data = Expect<ContinuePUData>(newData);
    if (!data) throw std::invalid_argument("PopupContinue needs ContinuePUData");
    onBackButton = [this] { OnDeclined(); };
    closing = false;
    DataFramework::Get<Ads::IAdProvider>()->GetBanner().Hide();
    ShowPowerUp();
    ShowGoals();
    look->AdaptTo(data->level.get(), data->levelContext.get());   // hard levels have other pictures
    // A shuffle can add boosters to the board. "OOM" means "out of moves".
    oomBoosters->SetBoosters(ComesWithBoosters() ? GetBoosters().GetBoosterNames() : std::vector<std::string>());
    losingContentArea->Prepare(*data, /*isLevelLost=*/false);   // what the player loses if they give up

    const auto countdown = GetConfiguration().ui.continuePopup.continueShowDuration.GetTimeSpan();
    const bool hasTutorial = StartFTUE();
    remainingTime = hasTutorial ? 0 : std::chrono::duration<double>(countdown).count();   // no countdown during a tutorial
    countdownGO->SetActive(remainingTime > 0);
    shownOffer.reset();   // the last offer may be from an older configuration
    ShowOffer();          // the tutorial may have made the power-up free
    offerRecord = std::make_shared<AnalyticsContinueData>(MakeRecord());
    DataFramework::Get<AnalyticsDataDispatcher>()->FireContinueShown(*offerRecord);
}

void PopupContinue::ShowPowerUp() {
    const PowerUpOffer& offered = FindPowerUpOffer(data->specialType);
    headerText->SetText(Translate(offered.header));
    descriptionText->SetText(Translate(offered.text));
    offerImage->SetSprite(Engine::Sprite::Find(offered.picture));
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

// Players can continue a lost level with a shuffle, a bomb or extra time. There is a tutorial about each. Starts the tutorial if
// the player hasn't seen it yet, and returns true if it has started.
bool PopupContinue::StartFTUE() {
    isFreeInTutorial = false;
    const std::string type = Engine::ToName(data->specialType);
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    if (tutorials.HasPlayedFTUE<ContinueFTUE>(type)) return false;
    // The tutorial gives all players a shuffle, but only new players a bomb: those who don't know hints yet.
    const bool isNewPlayer = !tutorials.HasPlayedFTUE<HintFTUE>();
    const bool givesPowerUp = data->specialType == SpecialType::Shuffle || (data->specialType == SpecialType::Bomb && isNewPlayer);
    // Another tutorial may still be waiting, for example until the player has freed a teddy. Only one can run, and without this one,
    // the player would have to pay.
    tutorials.EndFTUE();
    const bool hasBegun = tutorials.TryStartFTUE<ContinueFTUE>(
        [&](ContinueFTUE& tutorial) { tutorial = {continueButton, data->specialType, givesPowerUp}; }, type);
    isFreeInTutorial = hasBegun && givesPowerUp;
    return hasBegun;
}

// Describes the offer to continue a level for analytics: the power-up, its price, and how far the player is in the level.
AnalyticsContinueData PopupContinue::MakeRecord() const {
    AnalyticsContinueData record;
    record.SetType(Engine::ToName(data->specialType)).SetUsedCount(data->continueUsedCount).SetShownCount(data->continueShownCount);
    record.SetPowerUpAmount(GetStock()).SetCosts(shownOffer ? shownOffer->price : 0).SetFTUEMode(isFreeInTutorial);
    if (ComesWithBoosters()) GetBoosters().AddAnalyticsData(record);   // a shuffle with boosters can have its own price
    record.SetTilesLeft(data->tilesLeft).SetMatchGoalTilesLeft(data->matchGoalTilesLeft);
    record.SetTeddyGoalTiles(data->teddyGoalTilesLeft).SetGoldGoalTiles(data->goldGoalTilesLeft);
    record.SetTrunksLeft(data->trunksLeft).SetMatchesDone(data->matchesDone);
    record.SetRoundId(data->roundId);
    if (data->gameController) record.SetLevelSeed(data->gameController->GetSeed().seed);
    const bool hasFurtherOffers = !data->immediateOfferGroups.empty();   // below the panel, see PopupContinueNoShuffle
    if (hasFurtherOffers) record.SetFromOOMOffer(true);   // OOM means "out of moves"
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

// Returns the bundle that the player buys to continue the level. It contains extra time, or power-ups: bombs or shuffles.
std::optional<Bundle> PopupContinue::FindBundle() const {
    const auto powerUp = GetPowerUp();
    const bool isExtraTime = !powerUp;
    if (isExtraTime) return FindTimeBundle();
    // The configuration can define a price for one shuffle that also adds boosters to the board. The boosters aren't part of the
    // bundle, because PowerUpPlayback adds them when it shuffles the board.
    const bool isShuffleWithBoosters = GetPriceWithExtraBoosters() > 0;
    if (isShuffleWithBoosters) return FindSingleShuffle();
    // During the event BoosterSale, most power-ups are sold in other bundles than usual.
    const std::string idOnSale = PopupBoosterSale::GetBundleIdOnSale(powerUp->GetGoodType());
    if (!idOnSale.empty()) return GetConfiguration().GetBundleById(idOnSale);
    return powerUp->GetBundle();
}

// Returns the extra time with which the player can continue. What they get depends on how often they have already continued this
// level.
std::optional<Bundle> PopupContinue::FindTimeBundle() const {
    const std::string productId = GetConfiguration().ui.continuePopup.GetProduct(data->continueUsedCount);
    return GetConfiguration().GetBundleById(productId);   // the bundle has the same ID as its product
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

// Returns the current price. Discounts of events also apply to a shuffle that comes with boosters, which has its own usual price.
int PopupContinue::GetPrice(const Bundle& bundle, const Product& product) const {
    const bool isOnSale = GetPlayer().GetProgress().GetEvent<BoostersQuickSalesSetting>().IsSaleActive(data->specialType);
    const int priceWithBoosters = GetPriceWithExtraBoosters();
    const Price usualPrice = priceWithBoosters > 0 ? Price{.gold = priceWithBoosters} : product.price;
    return ActiveMicroEvents::GetPrice(bundle, usualPrice, isOnSale);
}

// Shows how many power-ups the player has to continue the level. If they have none, shows how many they would buy, and the price.
// Returns true if the offer has changed since the last call, for example because the player has bought power-ups in the shop.
bool PopupContinue::ShowOffer() {
    const auto offer = HasToBuy() ? GetOffer() : std::nullopt;
    const bool hasChanged = offer != shownOffer;
    if (hasChanged) shownOffer = offer;   // otherwise keep the old one, which knows what the player has seen, and since when
    const auto good = UserConsumables::GetPowerUpGoodType(data->specialType);   // empty for extra time, which isn't counted
    const int soldCount = shownOffer && good ? shownOffer->bundle[*good] : 0;
    const auto toText = [](int amount) { return amount > 0 ? fmt::format("x{}", amount) : ""; };
    amountText->SetText(good ? toText(isFreeInTutorial ? 1 : GetStock())
                             : TimeEffect::DescribeExtraTime(SpecialTileModel::SecondsWon));
    soldText->SetText(toText(soldCount));
    soldText->GetTransform().GetParent()->GetObject().SetActive(soldCount > 0);
    const bool costsGold = shownOffer && shownOffer->price > 0;
    continueText->SetText(costsGold ? Extension::StringExtensions::AsGoldCoinString(shownOffer->price, /*inFront=*/true)
                                    : Translate("pu_continue_yes"));
    return hasChanged;
}

// If the player has no moves or no time left in a level, this popup offers to continue with a power-up, usually for gold. Counts
// down the seconds that they have to decide. When the time is over, the level is lost.
void PopupContinue::OnUpdate() {
    const bool hasCountdown = remainingTime > 0;   // there is none during a tutorial
    const bool isBehindOtherPopup = PopupManager::GetInstance().GetCurrentPopup().Get() != this;   // for example behind the shop
    if (!hasCountdown || closing || isBehindOtherPopup || IsBusy()) return;

    remainingTime = std::max(remainingTime - Engine::Clock::GetDelta(), 0.0);
    timeText->SetText(fmt::to_string(static_cast<int>(std::ceil(remainingTime))));
    if (remainingTime == 0) GiveUp();
}

// The player wants to continue the level with the power-up that the popup offers. They may have one, or buy it now.
void PopupContinue::OnPowerUpButtonPressed() {
    if (closing || IsBusy()) return;
    if (!PurchaseGuard::IsTapIntended()) return;   // the popup has just opened
    const bool hasPriceChanged = ShowOffer();   // for example because a sale has just ended
    if (hasPriceChanged) return;   // the player must see the new price, and press the button again
    closing = true;   // ignores further taps
    if (HasToBuy()) Buy();
    else TriggerPowerUp(/*isBought=*/false);
}

// Called when the player wants to continue with a power-up that they don't have. Buys the power-up, and continues the level. If the
// player doesn't have enough gold, the shop opens on top of this popup.
void PopupContinue::Buy() {
    bool isPaid = true;   // without an offer in the configuration, continuing is free
    if (shownOffer) {
        const PopupShopReason shopReason = FindPowerUpOffer(data->specialType).shopReason;
        const int fireflies = data->watermarksInLevel;   // how many the player can collect in this level; only for analytics
        isPaid = DataFramework::Get<VirtualGoodsHandler>()->BuyOrShowShop(*shownOffer, ItemReceivedReason::BuyPowerUp, shopReason,
                                                                          /*afterShop=*/{}, fireflies);
    }
    closing = isPaid;   // if the purchase has failed, the player can decide again after the shop
    if (isPaid) TriggerPowerUp(/*isBought=*/true);
}

// Called when the player continues the level with a power-up. Takes it from their stock, even if they have just bought it: each
// bought power-up is added to the stock first.
void PopupContinue::TakeFromStock(bool isBought) {
    if (GetStock() < 1) return;   // for example, extra time is used at once, and never in the stock
    const auto reason = isBought ? ItemReceivedReason::ContinueBuyPowerUp : ItemReceivedReason::ContinueConsumePowerUp;
    AnalyticsItemReceivedData record(ItemAction::Use, reason, ItemReceivedReasonGroup::ContinuePU);
    // For analytics. "Watermarks" are fireflies on the level's tiles. In some micro events ("ME"), players collect them.
    if (data->watermarksInLevel >= 1) record.SetMEWatermarksInLevel(data->watermarksInLevel);
    const UserConsumables::Goods debits = {{*UserConsumables::GetPowerUpGoodType(data->specialType), 1}};
    GetPlayer().GetConsumables().UpdateVirtualGoods(record, /*bundle=*/nullptr, debits);
}

// The player has decided to continue the level with a power-up, which they have just bought or already had. Takes it from their
// stock, and closes the popup. Then the level goes on, and uses the power-up.
void PopupContinue::TriggerPowerUp(bool isBought) {
    closing = true;
    const auto usedOffer = shownOffer ? shownOffer : GetOffer();   // analytics needs a price even if the player had the power-up
    if (!isFreeInTutorial) TakeFromStock(isBought);
    const int useCount = CountUse();
    offerRecord->SetCosts(usedOffer ? usedOffer->price : 0).SetUsedCount(useCount).SetPowerUpAmount(GetStock());
    ReportScreen(*offerRecord);   // if the popup has two screens
    DataFramework::Get<AnalyticsDataDispatcher>()->FireContinueUsed(*offerRecord);
    onLeaving = [data = data] {   // runs as soon as the popup starts to close
        data->gameController->ShowBannerAd();
        data->gameController->OnContinueAccepted(data->specialType);
    };
    Close();
}

// Called when the player continues the level. Returns how often they have done that, for analytics. Continuing with a bomb and with
// a shuffle is counted separately. Each time also raises the price of the power-up for the rest of the level.
int PopupContinue::CountUse() {
    const auto powerUp = GetPowerUp();
    const bool isExtraTime = !powerUp;
    if (isExtraTime) return data->continueUsedCount + 1;   // the level itself counts this continue when it goes on
    ++powerUp->continueUseCount;
    // The "bought count" determines the price. It also rises if the player already had the power-up, but not during a tutorial,
    // which gives it for free.
    if (!isFreeInTutorial) powerUp->SetBoughtCount(powerUp->GetBoughtCount() + 1);
    powerUp->ShowStock();   // on the button below the board
    return powerUp->continueUseCount;
}

// Called when the player wants to give up. They may be asked once more.
void PopupContinue::OnDeclined() {
    if (closing || IsBusy()) return;
    if (!PurchaseGuard::IsTapIntended()) return;   // the popup has just opened, so the tap was meant for a tile
    const bool isAskedAgain = ShowFinalWarning();
    if (!isAskedAgain) GiveUp();
}

// Called when the player doesn't want to continue the level, or hasn't decided in time. The level is then lost.
void PopupContinue::GiveUp() {
    if (closing) return;   // the player has already decided
    closing = true;
    DataFramework::Get<AnalyticsDataDispatcher>()->FireContinueDeclined(*offerRecord);
    // GameController opens the next popup, so it has to know the decision as soon as this popup starts to close.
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
    LIST_FIELDS(fields, heart, offers);
}

// Called when the popup opens. Below its panel, it shows further offers that include a shuffle, if there are any. If the player
// tries to give up, a second screen shows what they would lose.
void PopupContinueNoShuffle::UpdatePopup(const PopupData& newData) {
    isSecondScreen = false;
    descriptionText->SetAlpha(1);   // may still be invisible, if the popup was closed while it changed to the second screen
    oomBoosters->GetComponent<Engine::CanvasGroup>()->alpha = 1;   // the second screen hides them
    PopupContinue::UpdatePopup(newData);
    const auto& shuffleOffers = GetData().immediateOfferGroups;
    offers->Show(shuffleOffers);
    const Engine::Transform& panel = look->GetTransform();
    const float heightBelowPanel = shuffleOffers.empty() ? 0 : offersHeight;
    LiftIntoView(GetTransform(), panel, heightBelowPanel);

    // The list of losses is only visible on the second screen. Players who would only lose a life see no second screen.
    const bool hasSecondScreen = losingContentArea->NeedsWarning();
    losingContentArea->GetObject().SetActive(false);
    heart->costsLife = GetData().costsLife;   // false if the player's lives are unlimited
    heart->GetObject().SetActive(!hasSecondScreen);
}

void PopupContinueNoShuffle::OnDisable() {
    offers->ReturnOffers();
    PopupContinue::OnDisable();
}

bool PopupContinueNoShuffle::IsBusy() const { return offers->IsBuying() || warning.IsRunning(); }

void PopupContinueNoShuffle::ReportScreen(AnalyticsContinueData& record) const {
    record.SetShuffleAcceptance(isSecondScreen ? 2 : 1);
}

// Players who would lose more than a life see the list of losses first, and have to give up a second time.
bool PopupContinueNoShuffle::ShowFinalWarning() {
    if (isSecondScreen || !losingContentArea->NeedsWarning()) return false;
    isSecondScreen = true;
    LockWhileArriving(lockDuration);   // locks the buttons, because a double tap mustn't answer the second question, too
    warning = Commands::RunOn(ReplaceOffersWithStakes(), *this);
    return true;
}

// This popup offers the player to continue a level. If they decline, it asks once more, and warns them what they would lose with
// the level, for example progress in an event. There is no room for the warning and the offers, so the offers disappear.
CommandEnumerator PopupContinueNoShuffle::ReplaceOffersWithStakes() {
    // The boosters that come with a shuffle disappear, too. They are for sale, so the player can't lose them.
    co_yield Commands::Parallel(Commands::AlphaTo(offers->GetComponent<Engine::CanvasGroup>(), 0, fadeDuration),
                                Commands::AlphaTo(oomBoosters->GetComponent<Engine::CanvasGroup>(), 0, fadeDuration),
                                Commands::AlphaTo(descriptionText, 0, fadeDuration));
    offers->GetObject().SetActive(false);
    descriptionText->SetText(Translate("pu_continue_warning"));
    losingContentArea->GetObject().SetActive(true);
    heart->GetObject().SetActive(GetData().costsLife);   // this screen says that the player loses what they see
    co_yield Commands::AlphaTo(descriptionText, 1, fadeDuration);
}

}  // namespace Corvex::Zuzivaz
