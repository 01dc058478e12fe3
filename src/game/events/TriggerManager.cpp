#include "game/events/TriggerManager.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/EventAddressables.h"
#include "game/content/OfferAddressables.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/SegmentationSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserSettings.h"
#include "game/store/page/PopupShop.h"
#include "game/store/purchases/IAPHandler.h"
#include "game/tutorials/FTUEManager.h"

namespace Corvex {

using CommandLibrary::CommandEnumerator;
using CommandLibrary::CommandList;
using CommandLibrary::Commands;
using Popup::PopupManager;

REGISTER_COMPONENT(TriggerManager)

namespace {

using Triggers = TriggerConditionData;

void Append(TriggerItems& items, const TriggerItems& more) { items.insert(items.end(), more.begin(), more.end()); }
int CountPayments() { return GetPlayer().GetSettings().GetSegmentation().GetTotalPaymentCount(); }

std::pair<int, int> GetWealth() {
    const UserConsumables& owned = GetPlayer().GetConsumables();
    return {owned.GetGold(), owned.GetShell()};
}

}  // namespace

void TriggerManager::Describe(Engine::Fields& fields) { AUTHORED(fields, maxOffers, maxMicroEvents); }

OffersManager& TriggerManager::GetOffersManager() {
    if (!offersManager) offersManager = std::make_unique<OffersManager>(maxOffers, *this);
    return *offersManager;
}

MicroEventsManager& TriggerManager::GetMicroEventsManager() {
    if (!microEventsManager) microEventsManager = std::make_unique<MicroEventsManager>(maxMicroEvents, *this);
    return *microEventsManager;
}

void TriggerManager::OnCreate() {
    GetOffersManager();
    GetMicroEventsManager();
}

void TriggerManager::OnStart() {
    StartRoutine(CacheArt());
    if (const auto content = DataFramework::Find<AddressableManager>()) content->AddAddressesRegister(*this);
    if (const auto handler = DataFramework::Find<IAPHandler>()) {
        handler->purchaseSucceededOffer.Add(*this, [this](const auto&...) { StartRoutine(EndSoldOut()); });
    }
}

void TriggerManager::OnDestroy() {
    if (const auto content = DataFramework::Find<AddressableManager>()) content->RemoveAddressesRegister(*this);
}

Engine::Routine TriggerManager::CacheArt() {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    microEventsManager->CheckArtOfActive([](const MicroEvent& event) -> Addressable {
        return event.skin.empty() ? nullptr : std::make_shared<MicroEventAddressable>(event.skin);
    });
    offersManager->CheckArtOfActive([](const CorvexOffer& offer) { return OfferAddressable::Get(offer); });
}

std::set<std::string> TriggerManager::GetDynamicAddressesToStay() const {
    std::set<std::string> addresses;
    offersManager->AddArtToKeep(addresses);
    microEventsManager->AddArtToKeep(addresses);
    return addresses;
}

// --- Showing items

TriggerItems TriggerManager::Update(const OccasionFilter& matchesOccasion, const TriggerItems& madeAvailableBefore) {
    TriggerItems items = offersManager->UpdateAvailableItems(matchesOccasion, madeAvailableBefore);
    Append(items, microEventsManager->UpdateAvailableItems(matchesOccasion, madeAvailableBefore));
    return items;
}

bool TriggerManager::TryShowItemPopup(const TriggerItems& activatedItems, const Occasion& occasion,
                                      Action afterLastItemAction) {
    if (FTUEManager::GetInstance()->IsRunning() || IsShowingPopups()) return false;
    CommandList popups;
    const auto activate = [&](auto& manager) {
        manager.TryActivate(activatedItems, occasion.placement, occasion.itemsToSkip, popups);
    };
    activate(*offersManager);
    activate(*microEventsManager);
    if (popups.empty()) return false;
    ShowPopups(std::move(popups), std::move(afterLastItemAction), occasion.isRequested);
    return true;
}

void TriggerManager::Show(const TriggerItems& activatedItems, const Occasion& occasion, Action afterAction) {
    if (!TryShowItemPopup(activatedItems, occasion, afterAction) && afterAction) afterAction();
}

void TriggerManager::ShowPopups(CommandList popups, Action afterAction, bool isRequested) {
    StartRoutine(RunPopups(std::move(popups), std::move(afterAction), isRequested));
}

// Each popup runs as its own routine, so that an error in one popup doesn't stop the next.
Engine::Routine TriggerManager::RunPopups(CommandList popups, Action afterAction, bool isRequested) {
    {
        const CommandLibrary::Token hold = showing.Hold();
        areRequested = isRequested;
        popupBelow = PopupManager::GetInstance().GetCurrentPopup();
        for (auto& popup : popups) {
            co_await Engine::While{&PopupManager::IsAnimating};
            co_await Commands::RunOn(std::move(popup), *this);
        }
    }
    if (afterAction) afterAction();
}

// If the player has tapped something to see the popups, they open at once. However, they don't open if the player has
// opened something else since ShowPopups() was called, such as the popup of the next level.
CommandLibrary::CommandWithAnswer TriggerManager::OpenPopup(std::string_view type, const Zuzivaz::PopupData& data) {
    PopupManager& popups = PopupManager::GetInstance();
    if (!areRequested) return popups.ShowIfFree(&popups.GetPu(type), data);
    const bool hasRoom = popups.GetCurrentPopup() == popupBelow && !popups.IsExpectingPu();
    if (!hasRoom) return {Commands::None(), std::make_shared<bool>(false)};
    return {popups.ShowPUAndWaitForClose(&popups.GetPu(type), data), std::make_shared<bool>(true)};
}

// --- The shop

void TriggerManager::ShowShopPopup(PopupShopReason, Action afterAction) {
    TriggerItems activated = Update([](const Triggers& triggers) { return triggers.outOfGold.onAnything == true; });
    Append(activated, Update([](const Triggers& triggers) { return triggers.shop.open == true; }, activated));
    Show(activated, {.placement = Placements::OpenShop}, [=, this, wealth = GetWealth(), visits = shopVisits] {
        if (wealth == GetWealth() && visits == shopVisits) return OpenShop(activated, afterAction);
        if (afterAction) afterAction();   // don't open the shop if the player got gold from an offer, or has already seen the shop
    });
}

void TriggerManager::OpenShop(TriggerItems shownBefore, Action afterAction) {
    ++shopVisits;
    Zuzivaz::ShopPopupData data;
    data.onClose = [=, this, payments = CountPayments()] { AfterShop(shownBefore, CountPayments() > payments, afterAction); };
    PopupManager::GetInstance().ShowPU<Zuzivaz::PopupShop>(Popup::OpenFlags::None, data);
}

void TriggerManager::AfterShop(TriggerItems shownBefore, bool hasBought, Action afterAction) {
    const auto placement = hasBought ? Placements::CloseShopBuy : Placements::CloseShopNoBuy;
    const TriggerItems activated = Update([hasBought](const Triggers& triggers) {
        return (hasBought ? triggers.shop.closeShopBuy : triggers.shop.closeShopNoBuy) == true;
    });
    Show(activated, {.placement = placement, .itemsToSkip = std::move(shownBefore)}, [=, this] {
        Commands::RunOn(PopupManager::GetInstance().ShowAutoPopups(placement, {}, afterAction), *this);
    });
}

void TriggerManager::ShowOnCloseStoreWithoutPurchase() {
    // With isRequested = false, no popups open if the player is already busy with something else, for example in a level.
    Show(Update([](const Triggers& triggers) { return triggers.shop.closeShopNoBuy == true; }),
         {.placement = Placements::CloseShopNoBuy, .isRequested = false}, {});
}

// --- Levels

void TriggerManager::ShowBeforeGame(Action afterAction) {
    Show(Update([](const Triggers& triggers) { return triggers.onLevelStart == true; }, activatedAdItems), {},
         std::move(afterAction));
}

void TriggerManager::ShowAfterAd(Action afterAction) {
    activatedAdItems = Update([](const Triggers& triggers) { return triggers.returnToMenu.onWatchedInterstitial == true; });
    if (afterAction) afterAction();
}

CommandEnumerator TriggerManager::ShowAfterBackFromGame(LevelEndgameState levelEnd) {
    if (levelEnd == LevelEndgameState::Abort) co_return;
    const TriggerItems activated = Update([levelEnd](const Triggers& triggers) {
        return (levelEnd == LevelEndgameState::Won ? triggers.returnToMenu.onLevelWon
                                                   : triggers.returnToMenu.onLevelLost) == true;
    }, activatedAdItems);
    TriggerItems all = std::exchange(activatedAdItems, {});
    Append(all, activated);
    co_yield Commands::WaitForCall(
        [=, this](Commands::Done done) { Show(all, {.isRequested = false}, done); });
}

// --- The map

CommandEnumerator TriggerManager::ShowOnUnclaimableGateReached(int gateIndex) {
    const TriggerItems activated = Update([gateIndex](const Triggers& triggers) {
        const auto& progress = triggers.progress;
        return progress.onClosedGateReached == true || (gateIndex == 0 && progress.onClosedGate1Reached == true) ||
               (gateIndex == 1 && progress.onClosedGate2Reached == true) ||
               (gateIndex == 2 && (progress.onClosedGate3Reached == true || progress.onLastClosedGateReached == true));
    }, activatedAdItems);
    co_yield Commands::WaitForCall([=, this](Commands::Done done) { Show(activated, {.isRequested = false}, done); });
}

CommandEnumerator TriggerManager::QueueForegroundTrigger(bool withoutReminder) {
    if (!FTUEManager::GetInstance()->IsRunning()) {
        const auto activated = Update([](const Triggers& triggers) { return triggers.onMenu == true; });
        Show(activated, {.placement = withoutReminder ? Placements::None : Placements::Foreground, .isRequested = false}, {});
    }
    co_yield Commands::WaitWhile([this] { return IsShowingPopups(); });
}

void TriggerManager::RefreshAvailable() {
    Update([](const Triggers& triggers) { return triggers.onMenu == true; });
}

// --- Ending items

void TriggerManager::EndItems(ItemEndReason endReason) {
    offersManager->EndItems(endReason);
    microEventsManager->EndItems(endReason);
}

Engine::Routine TriggerManager::EndSoldOut() {
    co_await Engine::NextFrame{};   // gives the offer's own popup time to end the offer
    offersManager->EndSoldOut();
}

}  // namespace Corvex
