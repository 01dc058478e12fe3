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
    AUTHORED(fields, souvenirs, tileSetsProgressPanel, collectionCanvasGroup, giftTemplate, giftsAnchor, selectText,
             buyText, contButton, currencyBar, videoGifts, piggyBank);
}

void WinPUGiftSection::OnCreate() {
    ASSERT_PRESENT(giftTemplate, giftsAnchor, selectText, buyText);
}

// Prepares the gift boxes of a won level. Nothing is visible yet: Begin() creates the boxes later, and lets them fall in.
void WinPUGiftSection::InjectData(GiftsData data, PopupBase& popup, Engine::Handle<Engine::Canvas> canvas) {
    giftData = std::move(data);
    gifts = WonGifts(giftData.winPUData);
    basePU = popup;
    particleReferenceCanvas = canvas;
    giftIndexOpened.assign(giftData.giftCount, false);
    videoGifts->Prepare();   // the player may be able to open further boxes by watching videos

    WinPuData& won = *giftData.winPUData;
    souvenirs->GetObject().SetActive(false);
    if (won.IsOfMap()) souvenirs->InjectData(won.level->worldLevelIndex);
    tileSetsProgressPanel->SetActive(won.IsOfTileSet());
    if (won.IsOfTileSet()) {
        constexpr int justWonPieces = 0;   // the boxes will give the player pieces of the tile set, but are still closed
        tileSetsProgressPanel->GetComponent<ITileSetsProgressPanel>()->InjectData({{won.playedTileSetId, justWonPieces}});
    }

    // The boxes will change the new values. The level map then shows the difference to the old ones.
    ProgressStruct& progress = won.progress;
    if (won.IsOfMap()) progress.missingSouvenireCountOld = souvenirs->GetMissingSouvenirsCount();
    progress.missingSouvenireCountNew = progress.missingSouvenireCountOld;
    progress.piggyBankCoinsOld = progress.piggyBankCoinsNew = GetPlayer().GetConsumables().GetPiggyBankGold();

    selectText->SetText(Translate(SelectGiftLocTag));
    contButton->SetInteractable(false);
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
    giftData = {};
    gifts = {};
    fastForward = nullptr;   // if a box was still opening, taps no longer speed up its animation
    currencyBar->GetObject().SetActive(false);
    piggyBank->GetObject().SetActive(false);
}

// --- Gift boxes

int WinPUGiftSection::GetOpenedCount() const {
    return static_cast<int>(std::ranges::count(giftIndexOpened, true));
}

int WinPUGiftSection::GetLevelNumberOnMap() const {
    const WinPuData& won = *giftData.winPUData;
    return won.IsOfMap() ? won.level->absoluteLevelNumber : std::numeric_limits<int>::max();
}

// Tells whether the player can buy one of the closed boxes. They first have to open a box for free.
bool WinPUGiftSection::CanBuy() const {
    const WinPuData& won = *giftData.winPUData;
    const bool hasOpenedFreeBox = GetOpenedCount() > 0;
    const bool hasClosedBoxes = GetOpenedCount() < giftData.giftCount;
    const int levelIndex = GetLevelNumberOnMap() - 1;
    const bool isUnlocked = levelIndex >= GetConfiguration().ui.giftPopup.minimumLevelIndexToBuy;
    // In the tile set event, the boxes contain parts of a tile set. Players who already own this set don't need them.
    const bool isUseless = won.IsOfTileSet() && GetPlayer().GetProgress().HasTileSet(won.playedTileSetId);
    return hasOpenedFreeBox && hasClosedBoxes && isUnlocked && !isUseless;
}

// Closed boxes look more valuable after each box that the player opens, because the next one has better content.
GiftType WinPUGiftSection::GetNextLook() const {
    const int level = std::min(GetOpenedCount(), 2);   // there are three looks
    return static_cast<GiftType>(static_cast<int>(giftData.giftType) + level);
}

// Called when the popup has shown the player's stars. Lets the gift boxes fall in, and asks the player to choose one.
void WinPUGiftSection::Begin() {
    if (!giftData.winPUData) return;
    Commands::RunOn(CreateGifts(), *this);
    UpdateContent();   // of the boxes
    invitation = Commands::RunOn(Commands::AlphaTo(selectText, 1, 0.3), *this);
    Commands::RunOn(Commands::AlphaTo(collectionCanvasGroup, 1, 0.45), *this);   // the souvenirs that the player has collected
}

GiftBox& WinPUGiftSection::MakeBox(Engine::Vector2 place) {
    GiftBox& box = Engine::SceneObject::Instantiate(giftTemplate, giftsAnchor.Get());
    box.GetTransform().SetAnchoredPosition(place);
    return box;
}

// Creates the gift boxes. The player opens the first one for free by tapping it. Then a button with a price appears on the others.
// The returned command lets the boxes fall in one after another, with rising sounds.
CommandDelegate WinPUGiftSection::CreateGifts() {
    for (int i = 0; i < giftData.giftCount; ++i) {
        GiftBox& box = MakeBox({(i - (giftData.giftCount - 1) * 0.5f) * DistanceBetweenItems, 0});
        box.SetGiftType(giftData.giftType);
        box.GetButton()->clicked.Add(*this, [this, i] { OnGiftClicked(i); });
        box.GetOpenButton()->clicked.Add(*this, [this, i] { OnBuyButtonClicked(i); });
        giftBoxes.push_back(box);
    }
    return Commands::ForEachSequence(giftBoxes, [](const auto& box, int i) {
        const float pitch = 1 + 0.1f * static_cast<float>(i);
        return Commands::Sequence(Commands::SetActive(box->GetObject(), true),
                                  Commands::PlayAudio(SoundEffectType::GiftFallDown, pitch, /*index=*/0, /*volume=*/0.6f),
                                  Commands::WaitForSeconds(0.2));
    });
}

// Called at the start, and after each box that has opened. Shows whether the player can open another box. The first one is free,
// and the others cost gold. The price appears after a delay, and only then can the player buy a box.
void WinPUGiftSection::UpdateContent() {
    const int opened = GetOpenedCount();
    const bool isNextBoxFree = opened == 0;
    const int boughtBoxes = isNextBoxFree ? 0 : opened - 1;   // the first box was free
    nextBoxOffer = CanBuy() ? FindExtraGift(boughtBoxes) : std::nullopt;   // CanBuy() is false while the next box is free
    for (int i = 0; i < std::ssize(giftBoxes); ++i) {
        GiftBox& box = *giftBoxes[i];
        if (giftIndexOpened[i]) continue;
        if (isNextBoxFree || nextBoxOffer) {
            box.ChangeLookTo(GetNextLook());
        } else {
            box.GetOpenButton()->GetObject().SetActive(false);
            box.StayClosed();
        }
    }
    ForbidPurchases();
    if (nextBoxOffer) priceDelay = Commands::RunOn(ShowPrices(), *this);
    const bool isFirstPrice = nextBoxOffer && boughtBoxes == 0;
    if (isFirstPrice && !currencyBar->GetObject().IsActive()) ShowPlayersGold();
    Commands::RunOn(Commands::AlphaTo(buyText, nextBoxOffer ? 1 : 0, 0.3), *this);
}

// Shows on each closed box what it costs. That happens half a second after the last box has opened. If the player is still tapping
// to speed up that box, it happens half a second after their last tap, so that they don't buy a box by accident.
CommandEnumerator WinPUGiftSection::ShowPrices() {
    co_yield Commands::WaitForSeconds(delayBeforePrices);
    co_yield Commands::WaitWhile([this] { return purchaseGuard.GetSecondsSinceLastTouch() < delayBeforePrices; });
    for (std::size_t i = 0; i < giftBoxes.size(); ++i) {
        if (giftIndexOpened[i]) continue;
        GiftBox& box = *giftBoxes[i];
        box.GetGoldPriceText()->SetText(fmt::to_string(nextBoxOffer->price));
        box.GetOpenButton()->GetObject().SetActive(true);
        box.GetOpenButton()->SetInteractable(true);
        box.GetButton()->SetInteractable(true);
    }
    purchaseGuard.OnPriceShown(priceFadeDuration);   // taps only buy a box if they begin after the player could notice the price
}

void WinPUGiftSection::ForbidPurchases() {
    priceDelay.Stop();
    purchaseGuard.HidePrice();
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

// Called when the player taps a price, or a box that has one. If they don't have enough gold, the shop opens instead.
void WinPUGiftSection::OnBuyButtonClicked(int index) {
    Assert::IsFalse(giftIndexOpened[index], fmt::format("giftIndexOpened[{}]==false", index));   // open boxes have no buttons
    if (giftIndexOpened[index]) return;   // the assertion only logs this, but the player mustn't pay
    if (!nextBoxOffer) return;
    if (!purchaseGuard.HasPlayerSeenPrice()) return;   // the tap began before the player could notice the price
    const auto shop = DataFramework::Get<VirtualGoodsHandler>();
    if (shop->BuyOrShowShop(*nextBoxOffer, ItemReceivedReason::BuyGift, PopupShopReason::GiftBox)) TriggerGift(index);
}

// Opens a closed box that is free or just paid for. If it contains gold for the piggy bank, shows the piggy bank.
void WinPUGiftSection::TriggerGift(int index) {
    GiftBox& box = *giftBoxes[index];
    GiftData gift = gifts.Make(GetOpenedCount());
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

// Gives the player the content of a box, before the box opens. So nothing is lost if the game ends during the animation.
void WinPUGiftSection::GrantGifts(GiftData& content) {
    if (gifts.CountsAsSouvenir(content)) MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnSouvenirs, 1);
    const int gold = content.goods[GoodType::Gold];
    // The counter on the map must not include this gold before the player returns there and sees the gold fly in. So tell the map
    // about the gold before the player gets it.
    if (gold > 0) goldWon(gold);
    UserConsumables& consumables = GetPlayer().GetConsumables();
    consumables.UpdateVirtualGoods(
        AnalyticsItemReceivedData(ItemAction::Bonus, giftData.giftReason, ItemReceivedReasonGroup::WinGift), &content.goods);
    if (gold > 0) MicroEventSetting::ProgressFor(MicroEvent::Goal::EarnGold, gold);
    WinPuData& won = *giftData.winPUData;
    won.progress.piggyBankCoinsNew = consumables.GetPiggyBankGold();
    const bool isCityLevel = won.IsOfMap();   // the popup only shows the city's souvenirs after these levels
    if (isCityLevel) won.progress.missingSouvenireCountNew = souvenirs->GetMissingSouvenirsCount();
    GetPlayer().StartSaving();
}

// Opens a box, and then enables the buttons again, even if the animation fails.
//
// Touches that begin while the box opens should only hurry the animation, so they mustn't close the popup or start a video. Players
// often tap several times, so this also waits until they pause, but for at most maxHurryFrames.
CommandEnumerator WinPUGiftSection::OpenBox(Engine::Handle<GiftBox> box, Bundle content) {
    const auto open = [this, box, content](Commands::Done done) {
        box->Open(content,
                  {.souvenirs = souvenirs->GetObject().IsActiveSelf() ? Engine::Handle<ISouvenirSlots>(souvenirs) : nullptr,
                   .particleReferenceCanvas = particleReferenceCanvas,
                   .isLevelGift = true},
                  done);
    };
    co_yield Commands::Try(Commands::WaitForCall(open, maxOpeningFrames));
    fastForward = nullptr;   // taps no longer hurry the animation
    co_yield Commands::WaitWhile([this] { return purchaseGuard.GetSecondsSinceLastTouch() < hurryPause; }, maxHurryFrames);
    Engine::Input::Cancel();   // the player may still be touching a button, and lift the finger when it is enabled
    co_yield Commands::WaitForFrames(1);   // until the touches are cancelled
    SetButtonsInteractable(true);
    UpdateContent();
    if (tileSetsProgressPanel->IsActiveSelf()) {
        Commands::RunOn(tileSetsProgressPanel->GetComponent<ITileSetsProgressPanel>()->AnimateProgressDelegate(), *this);
    }
    videoGifts->TryToOffer();
}

// --- Gifts for videos

GiftBox& WinPUGiftSection::AddBox(Engine::Vector2 place) {
    videoBoxes.emplace_back(MakeBox(place));
    return *videoBoxes.back();
}

GiftData WinPUGiftSection::GrantVideoGift(const std::string& bundleId) {
    GiftData gift = gifts.MakeForVideo(bundleId, GetOpenedCount());
    GrantGifts(gift);
    return gift;
}

void WinPUGiftSection::SetButtonsInteractable(bool areInteractable) {
    basePU->SetButtonsInteractable(areInteractable);
    contButton->SetInteractable(areInteractable);   // also changes the button's appearance
    for (const auto& box : videoBoxes) box->GetOpenButton()->SetInteractable(areInteractable);
}

}  // namespace Corvex::Zuzivaz
