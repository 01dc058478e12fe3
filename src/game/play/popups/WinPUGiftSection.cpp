#include "game/play/popups/WinPUGiftSection.h"

#include <algorithm>

#include "engine/input/Input.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/board/content/LevelData.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/TriggerManager.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/foundation/logging/Logger.h"
#include "game/play/popups/VideoGifts.h"
#include "game/play/popups/WinPuData.h"
#include "game/popups/framework/PopupFastForward.h"
#include "game/popups/rewards/ITileSetsProgressPanel.h"
#include "game/state/events/LateGifts.h"
#include "game/state/liveops/MicroEventsSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/piggybank/PiggyBankGiftFill.h"
#include "game/store/purchases/VirtualGoodsHandler.h"
#include "game/words/SoundEffectType.h"

namespace Corvex::Zuzivaz {

using AnalyticsDataDispatching::AnalyticsItemReceivedData;
using AnalyticsDataDispatching::ItemAction;
using AnalyticsDataDispatching::ItemReceivedReason;
using AnalyticsDataDispatching::ItemReceivedReasonGroup;
using Assertions::Assert;
using CommandLibrary::CommandDelegate;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;

REGISTER_COMPONENT(WinPUGiftSection)

namespace {

constexpr const char* SelectGiftLocTag = "pu_gift_select";
constexpr float DistanceBetweenItems = 174;
constexpr double delayBeforePrices = 0.5;
constexpr double priceFadeDuration = 0.25;   // see the animation FadeIn
constexpr double hurryPause = 0.3;           // if the player taps again within this time, they still want to hurry the same box
constexpr int maxHurryFrames = 30;
constexpr int maxOpeningFrames = 60 * 30;

// Returns the price and the bundle of a further gift box. `number` is 0 for the first box that the player can buy.
std::optional<GoldOffer> FindExtraGift(int number) {
    const std::string productId = GetConfiguration().ui.giftPopup.GetExtraGiftProductId(number);
    const auto bundle = GetConfiguration().GetBundleById(productId);   // the bundle has the same ID as its product
    const auto offer = GoldOffer::Find(bundle);
    if (offer && offer->price > 0) return offer;
    Logger::Log(Logger::LogCode::GiftProductNull, "No such gift is sold", productId);
    return {};
}

}  // namespace

void WinPUGiftSection::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, souvenirs, tileSetsProgressPanel, collectionCanvasGroup, giftTemplate, giftsAnchor, selectText, buyText,
                contButton, currencyBar, videoGifts, piggyBank);
}

void WinPUGiftSection::OnCreate() {
    ASSERT_PRESENT(giftTemplate, giftsAnchor, selectText, buyText);
}

// Called when the popup opens after a won level. The gift boxes appear later, in Begin(), when the player has seen their stars.
void WinPUGiftSection::InjectData(GiftsData data, PopupBase& popup, Engine::Handle<Engine::Canvas> canvas) {
    parameters = std::move(data);
    wonGifts = WonGifts(parameters.winPUData);
    basePU = popup;
    particleReferenceCanvas = canvas;
    giftIndexOpened.assign(parameters.giftCount, false);
    videoGifts->Prepare();   // the player may be able to open further boxes by watching videos
    // The boxes can contain souvenirs of the city, or pieces of a tile set. Above the boxes, the player sees what they already
    // have.
    ShowSouvenirs();
    ShowTileSet();

    // The boxes will change the new values. The level map then shows the difference to the old ones.
    ProgressStruct& progress = parameters.winPUData->progress;
    const bool isCityLevel = parameters.winPUData->IsOfMap();
    if (isCityLevel) progress.missingSouvenireCountOld = souvenirs->GetMissingSouvenirsCount();
    progress.missingSouvenireCountNew = progress.missingSouvenireCountOld;
    progress.piggyBankCoinsOld = progress.piggyBankCoinsNew = GetPlayer().GetConsumables().GetPiggyBankGold();

    selectText->SetText(Translate(SelectGiftLocTag));   // asks the player to choose a box
    contButton->SetInteractable(false);   // the player has to open a box first
}

// Shows the souvenirs that the player can get in this level, and how many of them they have. Only levels of cities have souvenirs.
void WinPUGiftSection::ShowSouvenirs() {
    const WinPuData& won = *parameters.winPUData;
    souvenirs->GetObject().SetActive(false);
    if (won.IsOfMap()) souvenirs->InjectData(won.level->worldLevelIndex);   // also shows the object, if the player needs souvenirs
}

// In levels of the tile set event, the boxes contain pieces of a tile set. Shows how many the player has.
void WinPUGiftSection::ShowTileSet() {
    const WinPuData& won = *parameters.winPUData;
    tileSetsProgressPanel->SetActive(won.IsOfTileSet());
    if (!won.IsOfTileSet()) return;
    constexpr int justWonPieces = 0;   // the boxes are still closed
    tileSetsProgressPanel->GetComponent<ITileSetsProgressPanel>()->InjectData({{won.playedTileSetId, justWonPieces}});
}

void WinPUGiftSection::OnEnable() {
    selectText->SetAlpha(0);
    buyText->SetAlpha(0);
    collectionCanvasGroup->alpha = 0;
}

// Called when the popup has closed. The next won level may use the same popup, so this removes everything that belongs to the old
// level.
void WinPUGiftSection::OnDisable() {
    for (auto* boxes : {&giftBoxes, &videoBoxes}) {
        for (const auto& box : *boxes) box->GetObject().Destroy();
        boxes->clear();
    }
    parameters = {};
    wonGifts = {};
    fastForward = nullptr;   // if a box was still opening, taps no longer speed up its animation
    currencyBar->GetObject().SetActive(false);
    piggyBank->GetObject().SetActive(false);
}

// --- Gift boxes

int WinPUGiftSection::GetOpenedCount() const {
    return static_cast<int>(std::ranges::count(giftIndexOpened, true));
}

int WinPUGiftSection::GetLevelNumberOnMap() const {
    const WinPuData& won = *parameters.winPUData;
    return won.IsOfMap() ? won.level->absoluteLevelNumber : std::numeric_limits<int>::max();
}

// Tells whether the player can buy one of the closed boxes. They first have to open a box for free.
bool WinPUGiftSection::CanBuy() const {
    const WinPuData& won = *parameters.winPUData;
    const bool hasOpenedFreeBox = GetOpenedCount() > 0;
    const bool hasClosedBoxes = GetOpenedCount() < parameters.giftCount;
    const int levelIndex = GetLevelNumberOnMap() - 1;
    const bool isUnlocked = levelIndex >= GetConfiguration().ui.giftPopup.minimumLevelIndexToBuy;
    // In the tile set event, the boxes contain parts of a tile set. Players who already own this set don't need them.
    const bool isUseless = won.IsOfTileSet() && GetPlayer().GetProgress().HasTileSet(won.playedTileSetId);
    return hasOpenedFreeBox && hasClosedBoxes && isUnlocked && !isUseless;
}

// Closed boxes look more valuable after each box that the player opens, because the next one has better content.
GiftType WinPUGiftSection::GetNextLook() const {
    const int level = std::min(GetOpenedCount(), 2);   // there are three looks
    return static_cast<GiftType>(static_cast<int>(parameters.giftType) + level);
}

// Called after a won level, when the popup has shown the player's stars. Lets the gift boxes fall in, and asks the player to choose
// one of them.
void WinPUGiftSection::Begin() {
    if (!parameters.winPUData) return;   // the popup has closed while it was showing the stars
    CreateBoxes();
    Commands::RunOn(DropBoxes(), *this);
    UpdateBoxes();
    invitation = Commands::RunOn(Commands::AlphaTo(selectText, 1, 0.3), *this);   // "Choose a gift"
    const auto& souvenirsAboveBoxes = collectionCanvasGroup;   // the player sees which ones they still need
    Commands::RunOn(Commands::AlphaTo(souvenirsAboveBoxes, 1, 0.45), *this);
}

GiftBox& WinPUGiftSection::MakeBox(Engine::Vector2 place) {
    GiftBox& box = Engine::SceneObject::Instantiate(giftTemplate, giftsAnchor.Get());
    box.GetTransform().SetAnchoredPosition(place);
    return box;
}

// Creates a row of closed gift boxes, which are still invisible. The player can open one of them for free, by tapping it. Then a
// button with a price appears on each of the others.
void WinPUGiftSection::CreateBoxes() {
    for (int i = 0; i < parameters.giftCount; ++i) {
        const float positionInRow = i - (parameters.giftCount - 1) * 0.5f;   // 0 is the middle of the row
        GiftBox& box = MakeBox({positionInRow * DistanceBetweenItems, 0});
        box.SetGiftType(parameters.giftType);
        const auto& boxItself = box.GetButton();
        const auto& priceButton = box.GetOpenButton();
        boxItself->clicked.Add(*this, [this, i] { OnGiftClicked(i); });
        priceButton->clicked.Add(*this, [this, i] { OnBuyButtonClicked(i); });
        giftBoxes.push_back(box);
    }
}

// Lets the gift boxes fall in one after another, each with a higher sound.
CommandDelegate WinPUGiftSection::DropBoxes() {
    return Commands::ForEachSequence(giftBoxes, [](const auto& box, int i) {
        const float pitch = 1 + 0.1f * static_cast<float>(i);
        return Commands::Sequence(Commands::SetActive(box->GetObject(), true),
                                  Commands::PlayAudio(SoundEffectType::GiftFallDown, pitch, /*index=*/0, /*volume=*/0.6f),
                                  Commands::WaitForSeconds(0.2));
    });
}

// Returns the price and the bundle of the gift box that the player can open next. Returns an empty value if they still have a free
// box, or if they can't open another one.
std::optional<GoldOffer> WinPUGiftSection::FindNextOffer() const {
    if (!CanBuy()) return {};
    const int boughtBoxes = GetOpenedCount() - 1;   // the first box was free
    return FindExtraGift(boughtBoxes);
}

// The player opens the first gift box for free, and can buy the others. Called when the boxes appear, and each time one of them has
// opened. Shows on the closed boxes whether the player can open another one.
void WinPUGiftSection::UpdateBoxes() {
    const auto offer = FindNextOffer();
    const int openedBoxes = GetOpenedCount();
    const bool isNextBoxFree = openedBoxes == 0;
    const bool canOpenNextBox = isNextBoxFree || offer;
    for (int i = 0; i < std::ssize(giftBoxes); ++i) {
        if (giftIndexOpened[i]) continue;
        GiftBox& box = *giftBoxes[i];
        if (canOpenNextBox) {
            box.ChangeLookTo(GetNextLook());   // the content gets better with each box, and so does the look
        } else {
            box.GetOpenButton()->GetObject().SetActive(false);   // this button shows the price
            box.StayClosed();
        }
    }
    ForbidPurchases();   // until the player has had time to see the new price
    if (offer) priceDelay = Commands::RunOn(ShowPrices(*offer), *this);
    const bool isFirstPrice = offer && openedBoxes == 1;
    if (isFirstPrice && !currencyBar->GetObject().IsActive()) ShowPlayersGold();
    Commands::RunOn(Commands::AlphaTo(buyText, offer ? 1 : 0, 0.3), *this);
}

// Shows on each closed gift box what it costs to open it. Players often tap several times while a box opens, because that speeds up
// the animation. So the prices only appear when they have stopped tapping. Otherwise, they could buy a box by accident.
CommandEnumerator WinPUGiftSection::ShowPrices(GoldOffer offer) {
    co_yield Commands::WaitForSeconds(delayBeforePrices);
    co_yield Commands::WaitWhile([] { return Engine::Input::GetSecondsSinceLastTouch() < delayBeforePrices; });
    for (std::size_t i = 0; i < giftBoxes.size(); ++i) {
        if (giftIndexOpened[i]) continue;
        GiftBox& box = *giftBoxes[i];
        box.GetGoldPriceText()->SetText(fmt::to_string(offer.price));
        box.GetOpenButton()->GetObject().SetActive(true);
        box.GetOpenButton()->SetInteractable(true);
        box.GetButton()->SetInteractable(true);
    }
    offer.guard.OnPriceShown(priceFadeDuration);   // taps only buy a box if they begin after the player could notice the price
    nextBoxOffer = std::move(offer);
}

void WinPUGiftSection::ForbidPurchases() {
    priceDelay.Stop();
    nextBoxOffer.reset();
}

// Shows how much gold the player has, after the same delay as the price of the first box that they can buy.
void WinPUGiftSection::ShowPlayersGold() {
    const auto show = [this] {
        currencyBar->GetObject().SetActive(true);
        currencyBar->ShowAtOnce();
        currencyBar->PlayIntroAnimation();
    };
    currencyBarDelay = Commands::RunOn(Commands::Delayed(delayBeforePrices, show), *this);
}

void WinPUGiftSection::Clean() {
    for (const auto& box : giftBoxes) box->Clean();
    for (const auto& box : videoBoxes) box->Clean();
}

void WinPUGiftSection::RemoveGiftGlows() {
    for (const auto& box : giftBoxes) box->EndGlow();
    for (const auto& box : videoBoxes) box->EndGlow();
}

void WinPUGiftSection::EndOffers() {
    currencyBarDelay.Stop();
    ForbidPurchases();
    videoGifts->End();
}

// --- Opening a box

// Called when the player taps a box. The first one is free.
void WinPUGiftSection::OnGiftClicked(int index) {
    if (GetOpenedCount() == 0) {
        TriggerGift(index);
    } else {
        OnBuyButtonClicked(index);
    }
}

// After a won level, the player has opened the free gift box, and now taps one that costs gold. Opens the box if they have enough
// gold, and the shop if they don't.
void WinPUGiftSection::OnBuyButtonClicked(int index) {
    Assert::IsFalse(giftIndexOpened[index], fmt::format("giftIndexOpened[{}]==false", index));   // open boxes have no buttons
    if (giftIndexOpened[index]) return;   // the assertion only logs this, but the player mustn't pay
    if (!nextBoxOffer) return;   // this box isn't for sale, or doesn't show its price yet
    const bool isPaid = DataFramework::Get<VirtualGoodsHandler>()->BuyOrShowShop(*nextBoxOffer, ItemReceivedReason::BuyGift,
                                                                                 PopupShopReason::GiftBox);
    if (isPaid) TriggerGift(index);
}

// Opens a closed box that is free or just paid for. If it contains gold for the piggy bank, shows the piggy bank.
void WinPUGiftSection::TriggerGift(int index) {
    GiftBox& box = *giftBoxes[index];
    // The content of the first box was chosen when the player won.
    const auto firstGift = GetPlayer().GetProgress().GetLateGifts().OpenClosedBox();   // empty for the other boxes
    GiftData gift = firstGift ? GiftData{.goods = firstGift->goods} : wonGifts.Make(GetOpenedCount());
    if (GetOpenedCount() == 0) firstOpened = box;
    giftIndexOpened[index] = true;
    const int piggyGoldBefore = GetPlayer().GetConsumables().GetPiggyBankGold();
    const int addedPiggyGold = gift.goods[GoodType::PiggyGold];
    GrantGifts(gift);
    ShowGifts(box, std::move(gift));
    if (addedPiggyGold > 0) piggyBank->Show(box, piggyGoldBefore, addedPiggyGold);
}

// Lets a gift fly out of its box. No button reacts meanwhile, and a tap only hurries the animation.
void WinPUGiftSection::ShowGifts(GiftBox& box, GiftData gift) {
    fastForward = OfferFastForward(*basePU);
    box.RemoveClickTarget();
    box.GetOpenButton()->GetObject().SetActive(false);
    ForbidPurchases();
    for (const auto& other : giftBoxes) {
        for (const auto& button : {other->GetButton(), other->GetOpenButton()}) button->SetInteractable(false);
    }
    SetButtonsInteractable(false);
    invitation.Stop();   // the text may still be fading in
    for (const auto& text : {selectText, buyText}) Commands::RunOn(Commands::AlphaTo(text, 0, 0.2), *this);
    Commands::RunOn(OpenBox(box, std::move(gift.goods)), *this);
}

// Gives the player the content of a gift box, just before the box opens. So nothing is lost if the game ends during the animation.
void WinPUGiftSection::GrantGifts(GiftData& content) {
    // Some players can't get souvenirs any more. For them, each box counts as one in events with the task to collect souvenirs.
    if (wonGifts.CountsAsSouvenir(content)) MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnSouvenirs, 1);
    const int gold = content.goods[GoodType::Gold];
    // The counter on the map must not include this gold before the player returns there and sees the gold fly in. So tell the map
    // about the gold before the player gets it.
    if (gold > 0) goldWon(gold);
    UserConsumables& consumables = GetPlayer().GetConsumables();
    const AnalyticsItemReceivedData record(ItemAction::Bonus, parameters.giftReason, ItemReceivedReasonGroup::WinGift);
    consumables.UpdateVirtualGoods(record, &content.goods);
    if (gold > 0) MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnGold, gold);

    // When the player returns to the map, it shows what has changed.
    WinPuData& won = *parameters.winPUData;
    won.progress.piggyBankCoinsNew = consumables.GetPiggyBankGold();
    const bool isCityLevel = won.IsOfMap();   // levels of events have no souvenirs
    if (isCityLevel) won.progress.missingSouvenireCountNew = souvenirs->GetMissingSouvenirsCount();
    GetPlayer().StartSaving();
}

// Shows how a gift box opens, and how its content flies out. The player already owns the content. Meanwhile, no button reacts, and
// each tap only speeds up the animation. Afterwards, the player can close the popup, or open another box.
CommandEnumerator WinPUGiftSection::OpenBox(Engine::Handle<GiftBox> box, Bundle content) {
    const auto open = [this, box, content](Commands::Done done) {
        const bool hasSouvenirs = souvenirs->GetObject().IsActiveSelf();   // above the boxes; new ones fly there
        box->Open(content,
                  {.souvenirs = hasSouvenirs ? Engine::Handle<ISouvenirSlots>(souvenirs) : nullptr,
                   .particleReferenceCanvas = particleReferenceCanvas,
                   .isLevelGift = true},
                  done);
    };
    co_yield Commands::Try(Commands::WaitForCall(open, maxOpeningFrames));   // continues even if the animation fails
    fastForward = nullptr;   // from now on, taps don't speed up anything

    // Players often tap several times to speed up the animation. The last taps mustn't press a button. So wait until the player
    // pauses.
    co_yield Commands::WaitWhile([] { return Engine::Input::GetSecondsSinceLastTouch() < hurryPause; }, maxHurryFrames);

    SetButtonsInteractable(true);
    UpdateBoxes();   // shows what the next box costs
    if (tileSetsProgressPanel->IsActiveSelf()) {   // the box contained pieces of a tile set
        Commands::RunOn(tileSetsProgressPanel->GetComponent<ITileSetsProgressPanel>()->AnimateProgressDelegate(), *this);
    }
    videoGifts->TryToOffer();   // a video may open another box
}

// --- Gifts for videos

GiftBox& WinPUGiftSection::AddBox(Engine::Vector2 place) {
    videoBoxes.emplace_back(MakeBox(place));
    return *videoBoxes.back();
}

GiftData WinPUGiftSection::GrantVideoGift(const std::string& bundleId) {
    GiftData gift = wonGifts.MakeForVideo(bundleId, GetOpenedCount());
    GrantGifts(gift);
    return gift;
}

void WinPUGiftSection::SetButtonsInteractable(bool areInteractable) {
    basePU->SetButtonsInteractable(areInteractable);
    contButton->SetInteractable(areInteractable);   // also changes the button's appearance
    for (const auto& box : videoBoxes) box->GetOpenButton()->SetInteractable(areInteractable);
}

}  // namespace Corvex::Zuzivaz
