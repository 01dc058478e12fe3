#include "game/maps/tilesets/TileSetEventItem.h"

#include <algorithm>
#include <ranges>

#include "engine/core/Barrier.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/backend/ComposedErrorCode.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/content/RuntimeAddressables.h"
#include "game/events/TriggerManager.h"
#include "game/events/tilesets/InterfaceTileSetUi.h"
#include "game/events/tilesets/TileSetEvents.h"
#include "game/events/tilesets/TileSetProgressPU.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/foundation/logging/Assert.h"
#include "game/maps/tilesets/TileSetEventLevelStarter.h"
#include "game/maps/tilesets/TileSetEventStepView.h"
#include "game/menu/BottomUi.h"
#include "game/menu/PageMaps.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/events/TileSetEventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"
#include "game/store/purchases/VirtualGoodsHandler.h"
#include "game/tutorials/FTUEManager.h"
#include "game/tutorials/TileSetTutorials.h"

namespace Corvex::Zuzivaz {

using namespace AnalyticsDataDispatching;
using Assertions::Assert;
using CommandLibrary::CommandEnumerator;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Engine::Handle;
using Popup::PopupManager;

REGISTER_COMPONENT(TileSetEventItem)

namespace {

constexpr double markAnimationTime = 0.5;
constexpr int levelsPerEvent = TileSetEventSetting::slots;

TileSetEventSetting& GetEvent() { return GetPlayer().GetProgress().GetTileSetEvent(); }
TileSetEvents& GetTileSetEvents() { return *DataFramework::Get<TileSetEvents>(); }
PopupManager& GetPopups() { return PopupManager::GetInstance(); }

std::string GetOfflineText() { return ComposedErrorCode(ErrorCodes::internetIsUnreachable).Localize(false); }

// True if levels are left, but the player already owns all of the event's tile sets. Winning would give them nothing.
bool HasNothingToWin(const TileSetEventSetting& event) {
    const auto isOwned = [&](int slot) { return GetPlayer().GetProgress().HasTileSet(event.GetTileSetId(slot)); };
    return event.HasLevels() && event.GetLevelsPlayedInSession() < levelsPerEvent &&
           std::ranges::all_of(std::views::iota(0, levelsPerEvent), isOwned);
}

template <class FTUE>
bool TryStartTutorial(const Attention& attention, const std::function<void(FTUE&)>& initializer) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    return !tutorials.HasPlayedFTUE<FTUE>() && tutorials.TryStartFTUE<FTUE>(attention, initializer);
}

}  // namespace

// How the panel looks in a certain status. If `toast` isn't null, a tap on the main
// button shows this text instead of starting a level.
struct TileSetEventItem::Look {
    const char* label;
    const char* button = "button_play";
    const char* toast = nullptr;
    bool isCovered = false;     // covered by a lock
    bool hasLevels = true;
};
const TileSetEventItem::Look TileSetEventItem::looks[] = {
    {"tileSetEvent_eventRunning"},
    {.label = nullptr, .isCovered = true, .hasLevels = false},
    {"tileSetEvent_eventRunning"},
    {"tileSetEvent_giftReady", "pu_request_button"},
    {.label = "tileSetEvent_eventFinished", .toast = "tileSetEvent_eventFinished", .isCovered = true},
    {.label = "tileSetEvent_moreSoonLabel", .toast = "tileSetEvent_moreSoonMessage", .isCovered = true, .hasLevels = false},
};

void TileSetEventItem::Describe(Engine::Fields& fields) {
    AUTHORED(fields, tileSetEventSteps, stepSuccessMark, stepFailureMark, giftProgressLockMark, giftProgressAchievedMark,
             buttonLabel, eventItemLabel, refreshButtonLabel, playButton, refreshButton, lockedSceneObject);
}

// In this event, players can win new pictures for the tiles, called tile sets. It offers three levels at a time, each with another
// tile set. When the player has played all three, they can buy three other levels for gold.
void TileSetEventItem::OnCreate() {
    levelStarter = GetComponent<TileSetEventLevelStarter>();
    ASSERT_PRESENT(levelStarter);
    levelStarter->finish.Add(this, &TileSetEventItem::OnFinish);
    playButton->clicked.Add(this, &TileSetEventItem::OnMainButtonPressed);
    refreshButton->clicked.Add(this, &TileSetEventItem::BuyOtherLevels);
    for (int i = 0; i < levelsPerEvent; ++i) {   // a tap on a level shows how far the player has come with its tile set
        tileSetEventSteps.at(i)->GetComponent<Engine::Button>()->clicked.Add(*this, [this, i] { OnShowTileSetProgress(i); });
    }
}

void TileSetEventItem::OnStart() {
    GetTileSetEvents().tileSetEventsUpdated.Add(this, &TileSetEventItem::OnLevelsReplaced);
    GetEvent().levelLeft.Add(this, &TileSetEventItem::UpdateStatus);
    UpdateStatus();
}

void TileSetEventItem::OnEnable() { DataFramework::Get<AddressableManager>()->AddAddressesRegister(*this); }
void TileSetEventItem::OnDisable() {
    if (const auto content = DataFramework::Find<AddressableManager>()) content->RemoveAddressesRegister(*this);
}

// Each of the event's three levels belongs to a tile set. Returns the icons of these tile sets. They stay in memory as long as this
// panel is active.
std::set<std::string> TileSetEventItem::GetDynamicAddressesToStay() const {
    std::set<std::string> addresses;
    for (int i = 0; i < levelsPerEvent; ++i) {
        const std::string name = GetConfiguration().GetTileSetName(GetEvent().GetTileSetId(i));
        if (!name.empty()) addresses.insert(TileSetAddressable(name).GetTileSetIconSpriteAddress());
    }
    return addresses;
}

// --- Status

bool TileSetEventItem::IsGiftClaimable() { return GetEvent().IsGiftClaimable(); }
bool TileSetEventItem::IsRefreshFree() {
    return FTUEManager::GetInstance()->IsRunningFTUE<TileSetEventsFirstRefreshFTUE>();
}

// Updates the panel of the tile set event: three levels in which the player can win new pictures for the tiles, called tile sets.
void TileSetEventItem::UpdateStatus() {
    const TileSetEventSetting& event = GetEvent();
    if (event.IsInLevel()) return;   // called again after ShowResult() has shown the result of the level
    const bool isReady = GetTileSetEvents().IsReady();
    // Levels are left, but the player already owns the tile sets that they could win there. Choose other levels, which also updates
    // the panel.
    if (isReady && HasNothingToWin(event)) return GetTileSetEvents().TryReplaceLevels();
    const auto findStatus = [&] {
        if (event.IsGiftClaimable()) return Status::GiftWaiting;
        if (!event.HasLevels()) return Status::NoLevels;   // the player owns all tile sets
        if (event.GetLevelsPlayedInSession() >= levelsPerEvent) return Status::LevelsPlayed;
        return isReady ? Status::LevelsWaiting : Status::Error;
    };
    SetCurrentStatus(findStatus());
    // The event has no levels for players who own all tile sets. But the game may have got new tile sets since its last start.
    const bool wasCheckedSinceStart = GetTileSetEvents().HasReplacedLevels();
    const bool mustCheck = currentStatus == Status::NoLevels && isReady && !wasCheckedSinceStart;
    if (mustCheck) GetTileSetEvents().TryReplaceLevels();
}

// Shows the panel of the tile set event in a certain status. `looks` contains the texts and the look for each status.
void TileSetEventItem::SetCurrentStatus(Status status) {
    // Even if the status is the same, the next event may have other levels. Players who have played all levels can buy new ones (a
    // refresh), which are free during a tutorial.
    const bool mayLookDifferent = status == Status::LevelsWaiting || IsRefreshFree();
    if (status == currentStatus && !mayLookDifferent) return;
    currentStatus = status;
    const Look& look = looks[static_cast<int>(status)];
    const bool isFinished = status == Status::LevelsPlayed;
    playButton->GetObject().SetActive(!isFinished);
    refreshButton->GetObject().SetActive(isFinished);
    lockedSceneObject->SetActive(look.isCovered);
    eventItemLabel->SetText(status == Status::Error ? GetOfflineText() : Translate(look.label));
    buttonLabel->SetText(Translate(look.button));
    if (isFinished) OfferRefresh();
    if (look.hasLevels) return UpdateEventLevels();
    for (const auto& step : tileSetEventSteps) step->SetLocked(true);
}

// Shows the three levels of the tile set event, and which of them the player has won or lost. In each level, they can win a tile
// set.
void TileSetEventItem::UpdateEventLevels() {
    const TileSetEventSetting& event = GetEvent();
    for (int i = 0; i < levelsPerEvent; ++i) {
        // If the game no longer has this tile set, choose three other levels. That also updates the panel again.
        const bool isTileSetMissing = !GetConfiguration().HasTileSet(event.GetTileSetId(i));
        if (isTileSetMissing) return GetTileSetEvents().TryReplaceLevels();
        const bool isPlayed = i < event.GetLevelsPlayedInSession(), isWon = isPlayed && event.GetTileSetWon(i);
        const Engine::SpriteRef& giftPart = isWon ? giftProgressAchievedMark : giftProgressLockMark;
        const Engine::SpriteRef& resultMark = isWon ? stepSuccessMark : stepFailureMark;
        tileSetEventSteps[i]->ShowResult(giftPart, isPlayed ? resultMark : nullptr);
        tileSetEventSteps[i]->SetHardLevel(i == event.GetHardLevelIndex());
        tileSetEventSteps[i]->SetLocked(false);
    }
    LoadIcons();
}

// Loads the icons of the three tile sets that the player can win. The event may have other tile sets by the time an icon is loaded,
// so show() compares the names. If an icon can't be loaded, CheckSprites() tries again.
void TileSetEventItem::LoadIcons() {
    for (int i = 0; i < levelsPerEvent; ++i) {
        const std::string name = GetConfiguration().GetTileSetName(GetEvent().GetTileSetId(i));
        if (name.empty()) continue;
        const auto show = [step = tileSetEventSteps[i], i, name](const Engine::SpriteRef& icon) {
            if (step && GetConfiguration().GetTileSetName(GetEvent().GetTileSetId(i)) == name) step->UpdateIcon(icon);
        };
        const auto fail = [self = Handle(this)] {
            if (self) self->tryReloadOnShow = true;
        };
        RuntimeTileSetAddressable(name).GetIconAsync(show, fail, /*retryCount=*/3);
    }
}

void TileSetEventItem::CheckSprites() {
    const bool hasAll = std::ranges::all_of(tileSetEventSteps, [](const auto& step) { return step->IsSpriteAssigned(); });
    if (tryReloadOnShow || !hasAll) LoadIcons();
}

// Players who have played all three levels of the event can buy three more. Shows the price on the button. During the
// tutorial, they are free.
void TileSetEventItem::OfferRefresh() {
    const std::string label = Translate("tileSetEvent_refreshBtnLabel");
    const std::string& bundleId = GetConfiguration().ui.tileSetEvent.refreshProductId;
    refreshOffer = IsRefreshFree() ? GoldOffer() : GoldOffer::Find(GetConfiguration().GetBundleById(bundleId));
    Assert::IsTrue(refreshOffer.has_value(), "refresh bundle != null");
    const bool hasPrice = refreshOffer && refreshOffer->price > 0;
    refreshButtonLabel->SetText(hasPrice ? fmt::format("{}\n<sprite=\"ShopCoin\" index=0>{}", label, refreshOffer->price) : label);
}

void TileSetEventItem::OnShowTileSetProgress(int index) {
    const int id = GetEvent().GetTileSetId(index);
    if (currentStatus == Status::NoLevels || id < 0) return;
    GetPopups().ShowPopup<TileSetProgressPU>(Popup::OpenFlags::None, TileSetProgressData(id));
}

// --- Playing

// The main button starts the next level of the tile set event, or opens the gift for winning all three. If neither is
// possible, shows the reason.
void TileSetEventItem::OnMainButtonPressed() {
    const Look& look = looks[static_cast<int>(currentStatus)];
    if (currentStatus == Status::Error) return GetPopups().ShowToast(GetOfflineText());
    if (look.toast) return GetPopups().ShowToast(Translate(look.toast));
    if (currentStatus == Status::GiftWaiting) {
        ClaimGift();
    } else {
        PlayNextLevel();
    }
}

// Starts the next of the three levels of the tile set event. One of them can be harder than the others.
void TileSetEventItem::PlayNextLevel() {
    TileSetEventSetting& event = GetEvent();
    event.SetIsInLevel(true);
    const int slot = event.GetLevelsPlayedInSession();
    const bool isHard = event.GetHardLevelIndex() == slot;
    levelStarter->StartLevel({.selectedTileSetId = event.GetTileSetId(slot),
                              .isHard = isHard,
                              .isMarkedHard = isHard,   // the popups of a hard level also look different
                              .winChance = isHard ? event.GetHardLevelWinChance() : event.GetWinChance()});
}

// Gives the player the gift for winning all three levels. The goods and the mark that they were claimed are saved at the same time,
// so the gift can't be granted twice. If other levels were due before the gift was claimed, TryReplaceLevels() chooses them now.
void TileSetEventItem::ClaimGift() {
    TileSetEventSetting& event = GetEvent();
    if (!event.IsGiftClaimable()) return UpdateStatus();
    auto gift = GetConfiguration().GetBundleById(GetConfiguration().ui.tileSetLevelGift.final_);
    Assert::IsTrue(gift.has_value(), "final gift != null");
    if (!gift) {
        GetPopups().ShowErrorPopup(ErrorType::Unknown);   // the player can try again later
        return;
    }
    event.SetGiftClaimed(true);
    // The gift contains pieces of the event's three tile sets, called stones.
    gift->ReplaceGoodsWithTileSetPieces({event.GetTileSetId(0), event.GetTileSetId(1), event.GetTileSetId(2)});
    GetPlayer().GetConsumables().UpdateVirtualGoods(
        {ItemAction::Bonus, ItemReceivedReason::TileSetPart, ItemReceivedReasonGroup::TileSet}, &*gift);
    const bool areOtherLevelsDue = event.GetCanBeUpdated();
    if (areOtherLevelsDue) GetTileSetEvents().TryReplaceLevels();

    GiftEffectData data;
    data.gift = {.goods = std::move(*gift), .giftType = GiftType::Tiles3};   // the type only decides how the gift box looks
    data.onClose = [self = Handle(this)] {
        if (self) self->OfferOtherLevels();   // if other levels weren't due, the first time a tutorial shows how to get them
    };
    GetPopups().ShowPopup<GiftEffect>(Popup::OpenFlags::None, data);
}

// Called when the player has played all three levels of the event, and has seen the result. The first time, a tutorial shows them
// how to get three more levels.
void TileSetEventItem::OfferOtherLevels() {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    const auto prepare = [this](TileSetEventsFirstRefreshFTUE& tutorial) {
        tutorial.refreshButton = refreshButton;
        tutorial.onStartAction = [self = Handle(this)] {
            if (self) self->UpdateStatus();   // removes the price, because other levels are free during the tutorial
        };
    };
    UpdateStatus();
    // If new levels have already arrived, there is nothing to refresh.
    const bool areAllPlayed = GetEvent().HasLevels() && GetEvent().GetLevelsPlayedInSession() >= levelsPerEvent;
    const bool isNew = areAllPlayed && !tutorials.HasPlayedFTUE<TileSetEventsFirstRefreshFTUE>();
    if (isNew) tutorials.TryStartFTUE<TileSetEventsFirstRefreshFTUE>(Attention::TakeFromOthers(), prepare);
}

// --- More levels

// Gives the player three other levels after they have played all three. This costs gold, except during the tutorial.
void TileSetEventItem::BuyOtherLevels() {
    if (currentStatus != Status::LevelsPlayed || !refreshOffer) return;
    if (GetPlayer().GetConsumables().GetGold() < refreshOffer->price) {
        return DataFramework::Get<TriggerManager>()->ShowShopPopup(PopupShopReason::TileSetChallengeRefresh, {});
    }
    // TryReplaceLevels() calls OnLevelsReplaced(), which takes the gold if `mustPayForOtherLevels` is true. Levels that were
    // replaced for any other reason are free.
    mustPayForOtherLevels = refreshOffer->price > 0;
    Engine::Guard([] { GetTileSetEvents().TryReplaceLevels(); });   // logs errors, so that the next line always follows
    mustPayForOtherLevels = false;
    GetPlayer().SyncWithServer();
}

// Called when the three levels of the event were replaced by others. If the player has bought this, takes the gold now.
void TileSetEventItem::OnLevelsReplaced() {
    if (auto* tutorial = FTUEManager::GetInstance()->GetCurrentFTUE<TileSetEventsFirstRefreshFTUE>()) tutorial->hasNewLevels = true;
    const bool mustPay = std::exchange(mustPayForOtherLevels, false);
    if (mustPay) PayForOtherLevels();
    UpdateStatus();
}

// The player has bought three other levels. Takes the gold, unless no levels were left for them, because they already own all tile
// sets. In that case, only tells them so.
void TileSetEventItem::PayForOtherLevels() {
    const bool hasNewLevels = GetEvent().HasLevels();   // the old ones were already removed
    if (hasNewLevels) {
        DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(*refreshOffer, ItemReceivedReason::RefreshTilesetEvents);
        return;
    }
    MessageData data;
    data.messageType = PopupMessageType::UpdateNotification;
    data.headerCharsType = HeaderCharactersType::Tileset;
    data.notificationIconType = NotificationIconType::TileSets;
    data.uniqueHeader = Translate("pu_tileSets_header");
    data.uniqueMessage = Translate("tileSetEvent_moreSoonLabel");
    GetPopups().ShowPopup<PopupMessage>(Popup::OpenFlags::None, data);
}

// --- Return from a level

// Called when the player returns from a level of the tile set event. Resets IsInLevel() when ShowResult() ends, even if it fails.
// The event's levels can't be replaced before that.
void TileSetEventItem::OnFinish(bool hasWon) {
    CommandLibrary::Token levelInProgress(nullptr, [](void*) {
        if (DataFramework::IsNotNull()) GetEvent().SetIsInLevel(false);
    });
    Commands::RunOn(ShowResult(hasWon, std::move(levelInProgress)), *this);
}

// Marks the level on the panel as won or lost. The event counts as being in a level as long as the token `levelInProgress` exists.
CommandEnumerator TileSetEventItem::ShowResult(bool hasWon, CommandLibrary::Token levelInProgress) {
    const Attention attention = Attention::TakeFromOthers();   // if the player opens another page, it ends, and no tutorial starts
    const int slot = GetEvent().GetLevelsPlayedInSession() - 1;
    const bool isSlot = 0 <= slot && slot < levelsPerEvent;
    Assert::IsTrue(isSlot, "a tile set level was finished, but it isn't one of the three");
    if (isSlot) {
        const TileSetEventStepView& step = *tileSetEventSteps[slot];
        const auto mark = step.GetMark();
        mark->SetSprite(hasWon ? stepSuccessMark : stepFailureMark);
        mark->SetAlpha(0);
        mark->GetTransform().SetLocalScale(Engine::Vector3(2));
        mark->GetObject().SetActive(true);
        co_yield Commands::Parallel(Commands::ScaleTo(mark, 1.0f, markAnimationTime, Ease::InOutQuad()),
                                    Commands::AlphaTo(mark, 1, markAnimationTime, Ease::InOutQuad()));
        if (hasWon) step.GetGiftProgressMark()->SetSprite(giftProgressAchievedMark);
    }
    StartTutorial(hasWon, attention);
    levelInProgress = nullptr;   // resets IsInLevel()
}

// After a level of the tile set event, starts the first tutorial that fits the result, unless the player has played it before. None
// starts if the player has done something else since the level, because `attention` is over then.
void TileSetEventItem::StartTutorial(bool hasWon, const Attention& attention) {
    const TileSetEventSetting& event = GetEvent();
    const bool isGiftClaimable = event.IsGiftClaimable();
    const bool hasMissedGift = !isGiftClaimable && event.GetLevelsPlayedInSession() >= levelsPerEvent;
    const auto leadToTileSets = [](TileSetWonFTUE& tutorial) {
        if (const auto& bar = BottomUi::GetInstance()) tutorial.mapButton = bar->GetElement<PageMaps>()->GetButton();
        if (const auto& tileSets = InterfaceTileSetUi::GetInstance()) tutorial.tilesetsButton = tileSets->GetButton();
    };
    const auto leadToGift = [this](auto& tutorial) { tutorial.playButton = playButton; };
    const auto leadToOtherLevels = [this](auto& tutorial) {
        // As long as the tutorial keeps this function, `popupDelay` delays the offers that usually follow a level.
        tutorial.onFinish = [self = Handle(this), popupDelay = levelStarter->HoldEvents()] {
            if (self) self->OfferOtherLevels();
        };
    };
    if (event.GetNewTileSetUnlocked() && TryStartTutorial<TileSetEventsFirstTileSetOwnedFTUE>(attention, leadToTileSets)) return;
    if (isGiftClaimable && TryStartTutorial<TileSetEventsFirstSessionSuccessFTUE>(attention, leadToGift)) return;
    if (hasMissedGift && TryStartTutorial<TileSetEventsFirstSessionFailureFTUE>(attention, leadToOtherLevels)) return;
    if (hasWon) TryStartTutorial<TileSetWonFTUE>(attention, leadToTileSets);
}

}  // namespace Corvex::Zuzivaz
