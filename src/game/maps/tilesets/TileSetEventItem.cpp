#include "game/maps/tilesets/TileSetEventItem.h"

#include <algorithm>
#include <ranges>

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
constexpr int slots = TileSetEventSetting::slots;

TileSetEventSetting& GetEvent() { return GetPlayer().GetProgress().GetTileSetEvent(); }
TileSetEvents& GetDraws() { return *DataFramework::Get<TileSetEvents>(); }
PopupManager& GetPopups() { return PopupManager::GetInstance(); }

std::string GetOfflineText() { return ComposedErrorCode(ErrorCodes::internetIsUnreachable).Localize(false); }

// True if levels are left, but the player already owns all of the event's tile sets. Winning would give them nothing.
bool IsPointless(const TileSetEventSetting& event) {
    const auto isOwned = [&](int slot) { return GetPlayer().GetProgress().HasTileSet(event.GetTileSetId(slot)); };
    return event.TileSetEventsExist() && event.GetLevelsPlayedInSession() < slots &&
           std::ranges::all_of(std::views::iota(0, slots), isOwned);
}

template <class FTUE>
bool TryStartTutorial(const Attention& attention, const std::function<void(FTUE&)>& hand) {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    return !tutorials.HasPlayedFTUE<FTUE>() && tutorials.TryStartFTUE<FTUE>(attention, hand);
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

void TileSetEventItem::OnCreate() {
    levelStarter = GetComponent<TileSetEventLevelStarter>();
    ASSERT_PRESENT(levelStarter);
    levelStarter->finish.Add(this, &TileSetEventItem::OnFinish);
    playButton->clicked.Add(this, &TileSetEventItem::OnMainButtonPressed);
    refreshButton->clicked.Add(this, &TileSetEventItem::BuyRefreshing);
    for (int i = 0; i < slots; ++i) {
        tileSetEventSteps.at(i)->GetComponent<Engine::Button>()->clicked.Add(*this, [this, i] { OnShowTileSetProgress(i); });
    }
}

void TileSetEventItem::OnStart() {
    GetDraws().tileSetEventsUpdated.Add(this, &TileSetEventItem::OnRefresh);
    GetEvent().levelLeft.Add(this, &TileSetEventItem::UpdateStatus);
    UpdateStatus();
}

void TileSetEventItem::OnEnable() { DataFramework::Get<AddressableManager>()->AddAddressesRegister(*this); }
void TileSetEventItem::OnDisable() {
    if (const auto content = DataFramework::Find<AddressableManager>()) content->RemoveAddressesRegister(*this);
}

std::set<std::string> TileSetEventItem::GetDynamicAddressesToStay() const {
    std::set<std::string> addresses;
    for (int i = 0; i < slots; ++i) {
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

void TileSetEventItem::UpdateStatus() {
    const TileSetEventSetting& event = GetEvent();
    if (event.IsInLevel()) return;   // wait until ShowResult() has shown the result of the level
    const bool isReady = GetDraws().IsTileSetEventsReady();
    if (isReady && IsPointless(event)) return GetDraws().TryUpdateTileSetEvents();
    SetCurrentStatus(event.IsGiftClaimable()                       ? Status::GiftWaiting
                     : !event.TileSetEventsExist()                 ? Status::AllFinished
                     : event.GetLevelsPlayedInSession() >= slots   ? Status::CurrentFinished
                     : isReady                                     ? Status::EventStarted
                                                                   : Status::Error);
    if (currentStatus == Status::AllFinished && isReady && !GetDraws().HasReceivedTileSetResponse()) {
        GetDraws().TryUpdateTileSetEvents();
    }
}

void TileSetEventItem::SetCurrentStatus(Status status) {
    if (status == currentStatus && status != Status::EventStarted && !IsRefreshFree()) return;
    currentStatus = status;
    const Look& look = looks[static_cast<int>(status)];
    const bool isFinished = status == Status::CurrentFinished;
    playButton->GetObject().SetActive(!isFinished);
    refreshButton->GetObject().SetActive(isFinished);
    lockedSceneObject->SetActive(look.isCovered);
    eventItemLabel->SetText(look.label ? Translate(look.label) : GetOfflineText());
    buttonLabel->SetText(Translate(look.button));
    if (isFinished) OfferRefresh();
    if (look.hasLevels) return UpdateEventLevels();
    for (const auto& step : tileSetEventSteps) step->SetLocked(true);
}

void TileSetEventItem::UpdateEventLevels() {
    const TileSetEventSetting& event = GetEvent();
    for (int i = 0; i < slots; ++i) {
        if (!GetConfiguration().HasTileSet(event.GetTileSetId(i))) return GetDraws().TryUpdateTileSetEvents();
        const bool isPlayed = i < event.GetLevelsPlayedInSession(), isWon = isPlayed && event.GetTileSetWon(i);
        tileSetEventSteps[i]->UpdateStep(isWon ? giftProgressAchievedMark : giftProgressLockMark,
                                         !isPlayed ? Engine::SpriteRef() : isWon ? stepSuccessMark : stepFailureMark);
        tileSetEventSteps[i]->SetHardLevel(i == event.GetHardLevelIndex());
        tileSetEventSteps[i]->SetLocked(false);
    }
    LoadIcons();
}

void TileSetEventItem::LoadIcons() {
    for (int i = 0; i < slots; ++i) {
        const std::string name = GetConfiguration().GetTileSetName(GetEvent().GetTileSetId(i));
        if (name.empty()) continue;
        const auto show = [step = tileSetEventSteps[i], i, name](const Engine::SpriteRef& icon) {
            if (step && GetConfiguration().GetTileSetName(GetEvent().GetTileSetId(i)) == name) step->UpdateIcon(icon);
        };
        const auto fail = [self = Handle(this)] {
            if (self) self->tryReloadOnShow = true;
        };
        RuntimeTileSetAddressable(name).GetIconAsync(show, fail, 3);
    }
}

void TileSetEventItem::CheckSprites() {
    const bool hasAll = std::ranges::all_of(tileSetEventSteps, [](const auto& step) { return step->IsSpriteAssigned(); });
    if (tryReloadOnShow || !hasAll) LoadIcons();
}

void TileSetEventItem::OfferRefresh() {
    const std::string label = Translate("tileSetEvent_refreshBtnLabel");
    refresh = IsRefreshFree()
                  ? GoldOffer()
                  : GoldOffer::Find(GetConfiguration().GetBundleById(GetConfiguration().ui.tileSetEvent.refreshProductId));
    Assert::IsTrue(refresh.has_value(), "refresh bundle != null");
    const bool hasPrice = refresh && refresh->price > 0;
    refreshButtonLabel->SetText(hasPrice ? fmt::format("{}\n<sprite=\"ShopCoin\" index=0>{}", label, refresh->price) : label);
}

void TileSetEventItem::OnShowTileSetProgress(int index) {
    const int id = GetEvent().GetTileSetId(index);
    if (currentStatus == Status::AllFinished || id < 0) return;
    GetPopups().ShowPU<TileSetProgressPU>(Popup::OpenFlags::None, TileSetProgressData(id));
}

// --- Playing

void TileSetEventItem::OnMainButtonPressed() {
    const Look& look = looks[static_cast<int>(currentStatus)];
    if (currentStatus == Status::Error) return GetPopups().ShowToast(GetOfflineText());
    if (look.toast) return GetPopups().ShowToast(Translate(look.toast));
    currentStatus == Status::GiftWaiting ? ClaimGift() : PlayNextLevel();
}

void TileSetEventItem::PlayNextLevel() {
    TileSetEventSetting& event = GetEvent();
    event.SetIsInLevel(true);
    const int slot = event.GetLevelsPlayedInSession();
    const bool isHard = event.GetHardLevelIndex() == slot;
    levelStarter->StartLevel({.selectedTileSetId = event.GetTileSetId(slot),
                              .isHard = isHard,
                              .isMarkedHard = isHard,
                              .winChance = isHard ? event.GetHardLevelWinChance() : event.GetWinChance()});
}

// Gives the player the gift. The goods and the mark that they were claimed are saved at the same time, so the gift can't be
// granted twice. If new tile sets couldn't be requested before the gift was claimed, requests them now.
void TileSetEventItem::ClaimGift() {
    TileSetEventSetting& event = GetEvent();
    if (!event.IsGiftClaimable()) return UpdateStatus();
    auto gift = GetConfiguration().GetBundleById(GetConfiguration().ui.tileSetLevelGift.final_);
    Assert::IsTrue(gift.has_value(), "final gift != null");
    if (!gift) {
        GetPopups().ShowErrorPU(ErrorType::Unknown);   // the player can try again later
        return;
    }
    event.SetGiftClaimed(true);
    gift->CalculateTileSetsProgressStones({event.GetTileSetId(0), event.GetTileSetId(1), event.GetTileSetId(2)});
    GetPlayer().GetConsumables().UpdateVirtualGoods(
        {ItemAction::Bonus, ItemReceivedReason::TileSetPart, ItemReceivedReasonGroup::TileSet}, &*gift);
    if (event.GetCanBeUpdated()) GetDraws().TryUpdateTileSetEvents();

    GiftEffectData data;
    data.gift = {.goods = std::move(*gift), .giftType = GiftType::Tiles3};
    data.onClose = [self = Handle(this)] {
        if (self) self->OnAllCurrentLevelsPlayed();
    };
    GetPopups().ShowPU<GiftEffect>(Popup::OpenFlags::None, data);
}

void TileSetEventItem::OnAllCurrentLevelsPlayed() {
    FTUEManager& tutorials = *FTUEManager::GetInstance();
    const auto prepare = [this](TileSetEventsFirstRefreshFTUE& tutorial) {
        tutorial.refreshButton = refreshButton;
        tutorial.onStartAction = [self = Handle(this)] {
            if (self) self->UpdateStatus();
        };
    };
    UpdateStatus();
    // If new levels have already arrived, there is nothing to refresh.
    const bool areAllPlayed = GetEvent().TileSetEventsExist() && GetEvent().GetLevelsPlayedInSession() >= slots;
    const bool isNew = areAllPlayed && !tutorials.HasPlayedFTUE<TileSetEventsFirstRefreshFTUE>();
    if (isNew) tutorials.TryStartFTUE<TileSetEventsFirstRefreshFTUE>(Attention::Take(), prepare);
}

// --- More levels

void TileSetEventItem::BuyRefreshing() {
    if (currentStatus != Status::CurrentFinished || !refresh) return;
    if (GetPlayer().GetConsumables().GetGold() < refresh->price) {
        return DataFramework::Get<TriggerManager>()->ShowShopPopup(PopupShopReason::TileSetChallengeRefresh, {});
    }
    isPaidRefresh = refresh->price > 0;
    const std::shared_ptr<void> end(nullptr, [this](void*) { isPaidRefresh = false; });   // only this request costs gold
    GetDraws().TryUpdateTileSetEvents();
    GetPlayer().SyncWithServer();
}

void TileSetEventItem::OnRefresh() {
    if (auto* tutorial = FTUEManager::GetInstance()->GetCurrentFTUE<TileSetEventsFirstRefreshFTUE>()) tutorial->onRefresh = true;
    if (std::exchange(isPaidRefresh, false)) PayForRefresh();
    UpdateStatus();
}

void TileSetEventItem::PayForRefresh() {
    if (GetEvent().TileSetEventsExist()) {
        DataFramework::Get<VirtualGoodsHandler>()->BuyBundle(*refresh, ItemReceivedReason::RefreshTilesetEvents);
        return;
    }
    MessageData data;
    data.messageType = PopupMessageType::UpdateNotification;
    data.headerCharsType = HeaderCharactersType::Tileset;
    data.notificationIconType = NotificationIconType::TileSets;
    data.uniqueHeader = Translate("pu_tileSets_header");
    data.uniqueMessage = Translate("tileSetEvent_moreSoonLabel");
    GetPopups().ShowPU<PopupMessage>(Popup::OpenFlags::None, data);
}

// --- Return from a level

// Resets IsInLevel() when ShowResult() ends, even if it fails. New tile sets can't arrive before that.
void TileSetEventItem::OnFinish(bool hasWon) {
    const CommandLibrary::Token inLevel(nullptr, [](void*) {
        if (DataFramework::IsNotNull()) GetEvent().SetIsInLevel(false);
    });
    Commands::RunOn(ShowResult(hasWon, inLevel), *this);
}

CommandEnumerator TileSetEventItem::ShowResult(bool hasWon, CommandLibrary::Token) {
    const Attention attention = Attention::Take();   // over when the player opens another page
    const int slot = GetEvent().GetLevelsPlayedInSession() - 1;
    const bool isSlot = 0 <= slot && slot < slots;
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
    GetEvent().SetIsInLevel(false);
}

void TileSetEventItem::StartTutorial(bool hasWon, const Attention& attention) {
    const TileSetEventSetting& event = GetEvent();
    const bool isGiftClaimable = event.IsGiftClaimable();
    const bool hasFailed = !isGiftClaimable && event.GetLevelsPlayedInSession() >= slots;
    const auto leadToTileSets = [](TileSetWonFTUE& tutorial) {
        if (const auto& bar = BottomUi::GetInstance()) tutorial.mapButton = bar->GetElement<PageMaps>()->GetButton();
        if (const auto& tileSets = InterfaceTileSetUi::GetInstance()) tutorial.tilesetsButton = tileSets->GetButton();
    };
    const auto leadToGift = [this](auto& tutorial) { tutorial.playButton = playButton; };
    const auto goOn = [this](auto& tutorial) {
        tutorial.onFinish = [self = Handle(this), events = levelStarter->HoldEvents()] {
            if (self) self->OnAllCurrentLevelsPlayed();
        };
    };
    (event.GetNewTileSetUnlocked() && TryStartTutorial<TileSetEventsFirstTileSetOwnedFTUE>(attention, leadToTileSets)) ||
        (isGiftClaimable && TryStartTutorial<TileSetEventsFirstSessionSuccessFTUE>(attention, leadToGift)) ||
        (hasFailed && TryStartTutorial<TileSetEventsFirstSessionFailureFTUE>(attention, goOn)) ||
        (hasWon && TryStartTutorial<TileSetWonFTUE>(attention, leadToTileSets));
}

}  // namespace Corvex::Zuzivaz
