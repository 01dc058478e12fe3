#include "game/maps/tilesets/TileSetEventItem.h"

#include <algorithm>
#include <map>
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

// In each level of the tile set event, the player can win a tile set. Returns true if they could play another level, but already
// own the tile sets of all three levels. After the last level, returns true if other levels would give them nothing, either: they
// own all tile sets, except for seasonal ones that can't be won now.
bool HasNothingToWin(const TileSetEventSetting& event) {
    if (!event.HasLevels() || event.IsGiftClaimable()) return false;
    if (event.GetLevelsPlayedInSession() >= levelsPerEvent) return !TileSetEvents::HasTileSetsToWin();
    const auto isOwned = [&](int slot) { return GetPlayer().GetProgress().HasTileSet(event.GetTileSetId(slot)); };
    return std::ranges::all_of(std::views::iota(0, levelsPerEvent), isOwned);
}

// Returns what the player can do in the tile set event now.
TileSetEventItem::Status FindStatus(const TileSetEventSetting& event) {
    using enum TileSetEventItem::Status;
    if (event.IsGiftClaimable()) return GiftWaiting;
    const bool ownsAllTileSets = !event.HasLevels();   // the event only has levels for players who can still win a tile set
    if (ownsAllTileSets) return NoLevels;
    if (event.GetLevelsPlayedInSession() >= levelsPerEvent) return LevelsPlayed;
    // The event gets other levels each day. It isn't ready before the game has checked whether these are due.
    return GetTileSetEvents().IsReady() ? LevelsWaiting : Error;
}

// After a level, the panel of the event shows whether the player has won it. Returns an animation in which the picture `mark` is
// stamped on the level: it fades in, and shrinks to its usual size.
CommandLibrary::CommandDelegate StampMark(const Handle<Engine::Image>& mark, const Engine::SpriteRef& sprite) {
    mark->SetSprite(sprite);
    mark->SetAlpha(0);
    mark->GetTransform().SetLocalScale(Engine::Vector3(2));
    mark->GetObject().SetActive(true);
    return Commands::Parallel(Commands::ScaleTo(mark, 1.0f, markAnimationTime, Ease::InOutQuad()),
                              Commands::AlphaTo(mark, 1, markAnimationTime, Ease::InOutQuad()));
}

// A gift can have more pieces of a tile set than the player lacks. Returns those that they need, and at least one of each tile set
// that they don't own yet.
std::map<int, int> FindUsefulPieces(const std::map<int, int>& piecesInGift) {
    std::map<int, int> usefulPieces;
    for (const auto& [id, pieces] : piecesInGift) {
        if (GetPlayer().GetProgress().HasTileSet(id)) continue;
        const auto* tileSet = GetConfiguration().GetTileSet(id);   // null if it was removed from the configuration
        const int missing = tileSet ? tileSet->GetGoal() - GetPlayer().GetProgress().GetTileSet(id).GetCount() : pieces;
        usefulPieces[id] = std::max(std::min(pieces, missing), 1);
    }
    return usefulPieces;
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
    LIST_FIELDS(fields, tileSetEventSteps, stepSuccessMark, stepFailureMark, giftProgressLockMark, giftProgressAchievedMark,
                buttonLabel, eventItemLabel, refreshButtonLabel, playButton, refreshButton, completeGift, lockedSceneObject);
}

// This is the panel of the tile set event. The event offers three levels at a time, in which players can win new pictures for the
// tiles, called tile sets. When they have played all three, they can buy three other levels for gold.
void TileSetEventItem::OnCreate() {
    levelStarter = GetComponent<TileSetEventLevelStarter>();
    ASSERT_PRESENT(levelStarter);
    levelStarter->finish.Add(this, &TileSetEventItem::OnFinish);   // the player is back from one of the levels
    playButton->clicked.Add(this, &TileSetEventItem::OnMainButtonPressed);
    completeGift->clicked.Add(this, &TileSetEventItem::OnMainButtonPressed);
    refreshButton->clicked.Add(this, &TileSetEventItem::BuyOtherLevels);
    for (int i = 0; i < levelsPerEvent; ++i) {
        const auto showProgress = [this, i] { OnShowTileSetProgress(i); };   // of the tile set that the player can win in level `i`
        tileSetEventSteps.at(i)->GetComponent<Engine::Button>()->clicked.Add(*this, showProgress);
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

// Called when the game frees memory. Returns the addresses of the pictures that it has to keep, because this panel shows them.
// These are the icons of three tile sets, which the player can win in the three levels of the event.
std::set<std::string> TileSetEventItem::GetDynamicAddressesToStay() const {
    std::set<std::string> addresses;
    for (int level = 0; level < levelsPerEvent; ++level) {
        const std::string tileSet = GetConfiguration().GetTileSetName(GetEvent().GetTileSetId(level));
        const bool hasTileSet = !tileSet.empty();   // false if the event has no levels at the moment
        if (hasTileSet) addresses.insert(TileSetAddressable(tileSet).GetTileSetIconSpriteAddress());
    }
    return addresses;
}

// --- Status

bool TileSetEventItem::IsGiftClaimable() { return GetEvent().IsGiftClaimable(); }
bool TileSetEventItem::IsRefreshFree() {
    return FTUEManager::GetInstance()->IsRunningFTUE<TileSetEventsFirstRefreshFTUE>();
}

// This is the panel of the tile set event, which has three levels at a time. In each of them, the player can win new pictures for
// the tiles, called a tile set. Updates the panel after anything that may have changed the event.
void TileSetEventItem::UpdateStatus() {
    const TileSetEventSetting& event = GetEvent();
    if (event.IsInLevel()) return;   // the panel first shows the result of this level, and is updated after that
    const bool isReady = GetTileSetEvents().IsReady();   // false until the game has checked whether new levels are due
    // If the player already owns these tile sets, choose levels with others. If they own all, the event gets no levels.
    // UpdateStatus() is called again then.
    if (isReady && HasNothingToWin(event)) return GetTileSetEvents().TryReplaceLevels();
    SetCurrentStatus(FindStatus(event));

    // The event has no levels for players who own all tile sets. But an update of the game may have brought new tile sets, so look
    // for levels once after each start.
    const bool wasCheckedSinceStart = GetTileSetEvents().HasReplacedLevels();
    const bool mustCheck = currentStatus == Status::NoLevels && isReady && !wasCheckedSinceStart;
    if (mustCheck) GetTileSetEvents().TryReplaceLevels();
}

// Shows what the player can do in the tile set event: play one of three levels, claim a gift, or buy three other levels, which is
// called a refresh. `looks` contains the texts for each status.
void TileSetEventItem::SetCurrentStatus(Status status) {
    currentStatus = status;
    const Look& look = looks[static_cast<int>(status)];
    const bool isRefreshOffered = status == Status::LevelsPlayed;
    playButton->GetObject().SetActive(!isRefreshOffered);
    refreshButton->GetObject().SetActive(isRefreshOffered);
    completeGift->GetObject().SetActive(status == Status::GiftWaiting);
    lockedSceneObject->SetActive(look.isCovered);
    eventItemLabel->SetText(status == Status::Error ? GetOfflineText() : Translate(look.label));
    buttonLabel->SetText(Translate(look.button));
    if (isRefreshOffered) OfferRefresh();
    if (look.hasLevels) {
        UpdateEventLevels();
    } else {
        for (const auto& level : tileSetEventSteps) level->SetLocked(true);
    }
}

// Shows the three levels of the tile set event, and which of them the player has won or lost. In each level, they can win a tile
// set. There is also a gift for winning all three, and a mark at each level shows whether its part of the gift is still locked.
void TileSetEventItem::UpdateEventLevels() {
    const TileSetEventSetting& event = GetEvent();
    for (int i = 0; i < levelsPerEvent; ++i) {
        // If the game no longer has this tile set, choose three other levels. That also updates the panel again.
        const bool isTileSetMissing = !GetConfiguration().HasTileSet(event.GetTileSetId(i));
        if (isTileSetMissing) return GetTileSetEvents().TryReplaceLevels();
        const bool isPlayed = i < event.GetLevelsPlayedInSession(), isWon = isPlayed && event.GetTileSetWon(i);
        const Engine::SpriteRef& giftMark = isWon ? giftProgressAchievedMark : giftProgressLockMark;
        const Engine::SpriteRef& resultMark = isWon ? stepSuccessMark : stepFailureMark;
        tileSetEventSteps[i]->ShowResult(giftMark, isPlayed ? resultMark : nullptr);
        tileSetEventSteps[i]->SetHardLevel(i == event.GetHardLevelIndex());
        tileSetEventSteps[i]->SetLocked(false);
    }
    LoadIcons();
}

// The panel of the tile set event shows three levels. In each of them, the player can win a tile set. Loads the icons of these tile
// sets.
void TileSetEventItem::LoadIcons() {
    const auto getTileSet = [](int level) { return GetConfiguration().GetTileSetName(GetEvent().GetTileSetId(level)); };
    for (int i = 0; i < levelsPerEvent; ++i) {
        const std::string tileSet = getTileSet(i);
        if (tileSet.empty()) continue;   // the event has no levels at the moment
        const auto onLoaded = [=, level = tileSetEventSteps[i]](const Engine::SpriteRef& icon) {
            if (!level) return;   // the panel doesn't exist any more
            const bool wasReplaced = getTileSet(i) != tileSet;   // the event has got other levels while the icon was loading
            if (!wasReplaced) level->UpdateIcon(icon);
        };
        RuntimeTileSetAddressable(tileSet).GetIconAsync(onLoaded, /*errorCallback=*/{}, /*retryCount=*/3);
    }
}

// Players who have played all three levels of the event can buy three others, which is called a refresh. Shows the price on the
// button for that. The first refresh is free, because a tutorial explains it.
void TileSetEventItem::OfferRefresh() {
    const std::string label = Translate("tileSetEvent_refreshBtnLabel");
    const std::string& bundleId = GetConfiguration().ui.tileSetEvent.refreshProductId;
    const GoldOffer freeOffer;
    refreshOffer = IsRefreshFree() ? freeOffer : GoldOffer::Find(GetConfiguration().GetBundleById(bundleId));
    Assert::IsTrue(refreshOffer.has_value(), "refresh bundle != null");
    const bool hasPrice = refreshOffer && refreshOffer->price > 0;
    refreshButtonLabel->SetText(hasPrice ? fmt::format("{}\n<sprite=\"ShopCoin\" index=0>{}", label, refreshOffer->price) : label);
}

void TileSetEventItem::OnShowTileSetProgress(int index) {
    if (currentStatus == Status::NoLevels) return OnMainButtonPressed();   // says why there are only padlocks
    const int id = GetEvent().GetTileSetId(index);
    if (id < 0) return;
    GetPopups().ShowPopup<TileSetProgressPU>(Popup::OpenFlags::None, TileSetProgressData(id));
}

// --- Playing

// The main button starts the next level of the tile set event, or opens the gift for winning all three. If neither is
// possible, shows the reason.
void TileSetEventItem::OnMainButtonPressed() {
    if (resultAnimation.IsRunning()) return;   // the panel doesn't show yet what the player can do after the last level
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
    event.SetIsInLevel(true);   // the event keeps its three levels until the player is back
    const int slot = event.GetLevelsPlayedInSession();
    const bool isHard = event.GetHardLevelIndex() == slot;
    levelStarter->StartLevel({.selectedTileSetId = event.GetTileSetId(slot),
                              .isHard = isHard,
                              .isMarkedHard = isHard,   // the popups of a hard level also look different
                              .winChance = isHard ? event.GetHardLevelWinChance() : event.GetWinChance()});
}

// Players who win all three levels of the tile set event get a gift. Called when they take it.
void TileSetEventItem::ClaimGift() {
    TileSetEventSetting& event = GetEvent();
    if (!event.IsGiftClaimable()) return UpdateStatus();   // the panel was outdated
    auto gift = GetConfiguration().GetBundleById(GetConfiguration().ui.tileSetLevelGift.final_);
    Assert::IsTrue(gift.has_value(), "final gift != null");
    if (!gift) {
        GetPopups().ShowErrorPopup(ErrorType::Unknown);   // the player can try again later
        return;
    }
    event.SetGiftClaimed(true);   // is saved together with the goods below, so the player can't get them twice
    // The gift contains pieces of the tile sets that belong to the three levels. With enough pieces, the player owns a tile set.
    gift->ReplaceGoodsWithTileSetPieces({event.GetTileSetId(0), event.GetTileSetId(1), event.GetTileSetId(2)});
    const std::map<int, int> usefulPieces = FindUsefulPieces(gift->tileSetProgressStones);
    GetPlayer().GetConsumables().UpdateVirtualGoods(
        {ItemAction::Bonus, ItemReceivedReason::TileSetPart, ItemReceivedReasonGroup::TileSet}, &*gift);
    // The popup only shows useful pieces. With the others, a tile set would seem to shrink before it grows. But if no piece is useful,
    // it shows all of them. Otherwise, the gift would look empty.
    if (!usefulPieces.empty()) gift->tileSetProgressStones = usefulPieces;
    // The event gets three other levels each day, but keeps the old ones until the player has taken the gift for them.
    const bool areOtherLevelsWaiting = event.GetCanBeUpdated();
    if (areOtherLevelsWaiting) GetTileSetEvents().TryReplaceLevels();

    GiftEffectData data;
    data.gift = {.goods = std::move(*gift), .giftType = GiftType::Tiles3};   // the type only decides how the gift box looks
    data.onClose = [self = Handle(this)] {
        if (self) self->OfferOtherLevels();   // if there are other levels already, only shows these
    };
    GetPopups().ShowPopup<GiftEffect>(Popup::OpenFlags::None, data);
}

// After playing all three levels of the tile set event, the player can buy three others with a button, which replaces the play
// button. The first time, a tutorial points at this button, and the levels are free.
void TileSetEventItem::OfferOtherLevels() {
    UpdateStatus();   // shows the button
    const bool areAllPlayed = GetEvent().HasLevels() && GetEvent().GetLevelsPlayedInSession() >= levelsPerEvent;
    if (!areAllPlayed) return;   // the event has got other levels meanwhile
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    if (tutorials.HasPlayedFTUE<TileSetEventsFirstRefreshFTUE>()) return;
    const auto prepare = [this](TileSetEventsFirstRefreshFTUE& tutorial) {
        tutorial.refreshButton = refreshButton;
        tutorial.onStartAction = [self = Handle(this)] {
            if (self) self->UpdateStatus();   // removes the price from the button
        };
    };
    tutorials.TryStartFTUE<TileSetEventsFirstRefreshFTUE>(Attention::TakeFromOthers(), prepare);
}

// --- More levels

// Called when the player has played all three levels of the tile set event, and wants three others. These cost gold, except during
// the tutorial about them.
void TileSetEventItem::BuyOtherLevels() {
    if (currentStatus != Status::LevelsPlayed || !refreshOffer) return;
    if (refreshOffer->price > 0 && !refreshOffer->guard.HasPlayerSeenPrice()) return;   // the tap was meant for the play button
    const bool hasEnoughGold = GetPlayer().GetConsumables().GetGold() >= refreshOffer->price;
    if (!hasEnoughGold) {
        return DataFramework::Get<TriggerManager>()->ShowShopPopup(PopupShopReason::TileSetChallengeRefresh, {});
    }
    GetTileSetEvents().TryReplaceLevels();
    if (refreshOffer->price > 0) PayForOtherLevels();
    GetPlayer().SyncWithServer();
}

// Called when the three levels of the event were replaced by others.
void TileSetEventItem::OnLevelsReplaced() {
    if (auto* tutorial = FTUEManager::GetInstance()->GetCurrentFTUE<TileSetEventsFirstRefreshFTUE>()) tutorial->hasNewLevels = true;
    UpdateStatus();
}

// The player has bought three other levels. Takes the gold, unless no levels were left for them, because they already own all tile
// sets. In that case, only tells them so.
void TileSetEventItem::PayForOtherLevels() {
    const bool hasNewLevels = GetEvent().HasLevels() && GetEvent().GetLevelsPlayedInSession() == 0;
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

// Called when the player returns from a level of the tile set event. Shows the result. The event keeps its levels until that has
// ended, because IsInLevel() is true.
void TileSetEventItem::OnFinish(bool hasWon) {
    // ShowResult() has the only copy of this token. When it ends, or fails, the token is destroyed, and calls this function.
    CommandLibrary::Token levelInProgress(nullptr, [](void*) {
        if (DataFramework::IsNotNull()) GetEvent().SetIsInLevel(false);
    });
    resultAnimation = Commands::RunOn(ShowResult(hasWon, std::move(levelInProgress)), *this);
}

// Called when the player is back from a level of the tile set event. Shows on the event's panel whether they have won it. After
// that, a tutorial can explain what to do next. As long as the token `levelInProgress` exists, the event keeps its levels.
CommandEnumerator TileSetEventItem::ShowResult(bool hasWon, CommandLibrary::Token levelInProgress) {
    // True until the player turns to something else, for example another page. Then no tutorial starts.
    const Attention attention = Attention::TakeFromOthers();
    const int playedLevel = GetEvent().GetLevelsPlayedInSession() - 1;   // index of the last level that the player has started
    const bool isOnPanel = 0 <= playedLevel && playedLevel < levelsPerEvent;
    Assert::IsTrue(isOnPanel, "a tile set level was finished, but it isn't one of the three");   // only logs a warning
    if (isOnPanel) {
        const TileSetEventStepView& level = *tileSetEventSteps[playedLevel];
        co_yield StampMark(level.GetMark(), hasWon ? stepSuccessMark : stepFailureMark);
        if (hasWon) level.GetGiftProgressMark()->SetSprite(giftProgressAchievedMark);
    }
    StartTutorial(hasWon, attention);
    levelInProgress = nullptr;   // the event can now replace its levels
}

// Called when the player has seen the result of a level of the tile set event. Tutorials explain what to do next when the player
// owns a tile set for the first time, has won or missed the gift for winning all three levels, or has won a level. Starts one of
// them at most, and none if the player has turned to something else, because `attention` is false then.
void TileSetEventItem::StartTutorial(bool hasWon, const Attention& attention) {
    const TileSetEventSetting& event = GetEvent();
    const bool isGiftClaimable = event.IsGiftClaimable();
    const bool hasMissedGift = !isGiftClaimable && event.GetLevelsPlayedInSession() >= levelsPerEvent;
    // These functions tell a tutorial at which buttons it points, or what follows after it.
    const auto leadToTileSets = [](TileSetWonFTUE& tutorial) {
        if (const auto& bar = BottomUi::GetInstance()) tutorial.mapButton = bar->GetElement<PageMaps>()->GetButton();
        if (const auto& tileSets = InterfaceTileSetUi::GetInstance()) tutorial.tilesetsButton = tileSets->GetButton();
    };
    const auto leadToGift = [this](auto& tutorial) { tutorial.playButton = playButton; };   // this button now opens the gift
    const auto leadToOtherLevels = [this](auto& tutorial) {
        // The popups that usually follow a level wait as long as `popupDelay` exists, which is until the end of the tutorial.
        tutorial.onFinish = [self = Handle(this), popupDelay = levelStarter->HoldEvents()] {
            if (self) self->OfferOtherLevels();
        };
    };
    // TryStartTutorial() returns false if the player has played the tutorial before.
    if (event.GetNewTileSetUnlocked() && TryStartTutorial<TileSetEventsFirstTileSetOwnedFTUE>(attention, leadToTileSets)) return;
    if (isGiftClaimable && TryStartTutorial<TileSetEventsFirstSessionSuccessFTUE>(attention, leadToGift)) return;
    if (hasMissedGift && TryStartTutorial<TileSetEventsFirstSessionFailureFTUE>(attention, leadToOtherLevels)) return;
    if (hasWon) TryStartTutorial<TileSetWonFTUE>(attention, leadToTileSets);
}

}  // namespace Corvex::Zuzivaz
