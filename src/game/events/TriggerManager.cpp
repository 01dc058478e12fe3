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

std::pair<int, int> GetGoldAndShells() {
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

// Connects this class to the parts of the game that load art and sell bundles.
void TriggerManager::OnStart() {
    StartRoutine(CheckIfArtIsOnDevice());
    // Before AddressableManager unloads art, it asks this class which art must stay: see GetDynamicAddressesToStay().
    if (const auto content = DataFramework::Find<AddressableManager>()) content->AddAddressesRegister(*this);
    if (const auto handler = DataFramework::Find<IAPHandler>()) {
        handler->purchaseSucceededWithDetails.Add(*this, [this](const auto&...) { StartRoutine(EndSoldOutOffers()); });
    }
}

void TriggerManager::OnDestroy() {
    if (const auto content = DataFramework::Find<AddressableManager>()) content->RemoveAddressesRegister(*this);
}

// Starts to check whether the art of all running items is on the device, as soon as the player's state is loaded.
Engine::Routine TriggerManager::CheckIfArtIsOnDevice() {
    co_await Engine::Until{[] { return GetPlayer().IsInitialized(); }};
    microEventsManager->CheckArtOfActive([](const MicroEvent& event) -> Addressable {
        return event.skin.empty() ? nullptr : std::make_shared<MicroEventAddressable>(event.skin);
    });
    offersManager->CheckArtOfActive([](const CorvexOffer& offer) { return OfferAddressable::Get(offer); });
}

// Returns the art that mustn't be unloaded: that of all offers and micro events which the player has.
std::set<std::string> TriggerManager::GetDynamicAddressesToStay() const {
    std::set<std::string> addresses;
    offersManager->AddArtToKeep(addresses);
    microEventsManager->AddArtToKeep(addresses);
    return addresses;
}

// --- Showing items

// Offers and micro events only appear on certain occasions. Makes those available whose triggers match this occasion, and returns
// them.
TriggerItems TriggerManager::MakeAvailable(const OccasionFilter& matchesOccasion, const TriggerItems& madeAvailableBefore) {
    TriggerItems items = offersManager->UpdateAvailableItems(matchesOccasion, madeAvailableBefore);
    Append(items, microEventsManager->UpdateAvailableItems(matchesOccasion, madeAvailableBefore));
    return items;
}

// Opens the popups of all offers and micro events that are due, one after another. Returns false if there are none, or if a
// tutorial or such a popup is already open.
bool TriggerManager::TryShowItemPopup(const TriggerItems& activatedItems, const Occasion& occasion,
                                      Action afterLastItemAction) {
    const bool isTutorialRunning = FTUEManager::GetInstance()->IsRunning();
    if (isTutorialRunning || IsShowingPopups()) return false;
    CommandList popups;
    offersManager->QueueDuePopups(activatedItems, occasion.placement, occasion.itemsToSkip, popups);
    microEventsManager->QueueDuePopups(activatedItems, occasion.placement, occasion.itemsToSkip, popups);
    if (popups.empty()) return false;
    ShowPopups(std::move(popups), std::move(afterLastItemAction), occasion.hasPlayerAsked);
    return true;
}

void TriggerManager::Show(const TriggerItems& activatedItems, const Occasion& occasion, Action afterAction) {
    const bool willCallAction = TryShowItemPopup(activatedItems, occasion, afterAction);
    if (!willCallAction && afterAction) afterAction();
}

void TriggerManager::ShowPopups(CommandList popups, Action afterAction, bool hasPlayerAsked) {
    StartRoutine(RunPopups(std::move(popups), std::move(afterAction), hasPlayerAsked));
}

// Opens the popups one after another. `hasPlayerAsked` is true if the player has tapped something to see them. Otherwise, they only
// open while the player isn't busy. Each popup runs as its own routine, so that an error in one popup doesn't stop the next.
Engine::Routine TriggerManager::RunPopups(CommandList popups, Action afterAction, bool hasPlayerAsked) {
    {
        const CommandLibrary::Token blockOtherPopups = showing.Hold();   // see IsShowingPopups()
        hasPlayerAskedForPopups = hasPlayerAsked;
        // If the player opens something else before their popup is ready, OpenPopup() notices that the current popup has changed.
        popupWhenAsked = PopupManager::GetInstance().GetCurrentPopup();
        for (auto& popup : popups) {
            co_await Engine::While{&PopupManager::IsAnimating};
            co_await Commands::RunOn(std::move(popup), *this);
        }
    }
    if (afterAction) afterAction();
}

// Opens the popup of an offer or a micro event. If the player has tapped something to see it, it opens unless they have opened
// something else since then, such as the popup of the next level. Otherwise, it only opens if the player isn't busy. The command's
// answer tells whether the popup has opened.
CommandLibrary::CommandWithAnswer TriggerManager::OpenPopup(std::string_view type, const Zuzivaz::PopupData& data) {
    PopupManager& popups = PopupManager::GetInstance();
    if (!hasPlayerAskedForPopups) return popups.ShowIfFree(&popups.TakePopup(type), data);
    const bool hasPlayerMovedOn = popups.GetCurrentPopup() != popupWhenAsked || popups.IsExpectingPopup();
    if (hasPlayerMovedOn) return {Commands::None(), /*answer=*/std::make_shared<bool>(false)};
    return {popups.ShowPopupAndWait(&popups.TakePopup(type), data), /*answer=*/std::make_shared<bool>(true)};
}

// --- The shop

// Opens the shop, for example if the player can't afford something. Offers appear first. The shop doesn't open if the player gets
// gold or shells from an offer, or visits the shop from there. `reason` isn't used.
void TriggerManager::ShowShopPopup(PopupShopReason /*reason*/, Action afterAction) {
    // Two kinds of offers can appear: those for players who are out of gold, and those for visitors of the shop. The number of
    // offers is limited, so the second call has to count those from the first.
    TriggerItems newOffers = MakeAvailable([](const Triggers& triggers) { return triggers.outOfGold.onAnything == true; });
    Append(newOffers, MakeAvailable([](const Triggers& triggers) { return triggers.shop.open == true; },
                                    /*madeAvailableBefore=*/newOffers));
    const auto afterOffers = [=, this, before = GetGoldAndShells(), visitsBefore = shopVisits] {
        const bool needsShop = GetGoldAndShells() == before && shopVisits == visitsBefore;
        if (needsShop) {
            OpenShop(/*shownBefore=*/newOffers, afterAction);   // they don't appear again when the player leaves the shop
        } else if (afterAction) {
            afterAction();
        }
    };
    Show(newOffers, {.placement = Placements::OpenShop}, afterOffers);
}

// `shownBefore` are the offers that the player has seen before the shop. They don't appear again after it.
void TriggerManager::OpenShop(TriggerItems shownBefore, Action afterAction) {
    ++shopVisits;
    Zuzivaz::ShopPopupData data;
    data.onClose = [=, this, paymentsBefore = CountPayments()] {
        const bool hasBought = CountPayments() > paymentsBefore;
        AfterShop(shownBefore, hasBought, afterAction);
    };
    PopupManager::GetInstance().ShowPopup<Zuzivaz::PopupShop>(Popup::OpenFlags::None, data);
}

// Runs when the player leaves the shop. Shows more offers, except for those that were shown before the shop, and then the popups
// that are configured to open at this point.
void TriggerManager::AfterShop(TriggerItems shownBefore, bool hasBought, Action afterAction) {
    const auto placement = hasBought ? Placements::CloseShopBuy : Placements::CloseShopNoBuy;
    const TriggerItems activated = MakeAvailable([hasBought](const Triggers& triggers) {
        return (hasBought ? triggers.shop.closeShopBuy : triggers.shop.closeShopNoBuy).value_or(false);
    });
    const auto showAutoPopups = [=, this] {
        Commands::RunOn(PopupManager::GetInstance().ShowAutoPopups(placement, /*levelEndgameState=*/{}, afterAction), *this);
    };
    Show(activated, {.placement = placement, .itemsToSkip = std::move(shownBefore)}, showAutoPopups);
}

void TriggerManager::ShowOnCloseStoreWithoutPurchase() {
    // With hasPlayerAsked = false, no popups open if the player is already busy with something else, for example in a level.
    Show(MakeAvailable([](const Triggers& triggers) { return triggers.shop.closeShopNoBuy == true; }),
         {.placement = Placements::CloseShopNoBuy, .hasPlayerAsked = false}, {});
}

// --- Levels

void TriggerManager::ShowBeforeGame(Action afterAction) {
    const auto activated = MakeAvailable([](const Triggers& triggers) { return triggers.onLevelStart == true; },
                                         /*madeAvailableBefore=*/unseenAdItems);
    Show(activated, {}, std::move(afterAction));
}

// Offers can become available because the player has watched an ad after a level. They appear later, when the player is on the map.
void TriggerManager::ShowAfterAd(Action afterAction) {
    unseenAdItems = MakeAvailable([](const Triggers& triggers) { return triggers.returnToMenu.onWatchedInterstitial == true; });
    if (afterAction) afterAction();
}

// Shows offers on the map after a level. The first ones are those that the player got for watching an ad after the level.
CommandEnumerator TriggerManager::ShowAfterBackFromGame(LevelEndgameState levelEnd) {
    if (levelEnd == LevelEndgameState::Abort) co_return;
    const bool hasWon = levelEnd == LevelEndgameState::Won;
    const auto isForThisResult = [hasWon](const Triggers& triggers) {
        return (hasWon ? triggers.returnToMenu.onLevelWon : triggers.returnToMenu.onLevelLost).value_or(false);
    };
    // The number of offers is limited. Those from the ad count, too.
    const TriggerItems offersForResult = MakeAvailable(isForThisResult, /*madeAvailableBefore=*/unseenAdItems);
    TriggerItems all = unseenAdItems;
    unseenAdItems.clear();
    Append(all, offersForResult);
    co_yield Commands::WaitForCall([=, this](Commands::Done done) { Show(all, {.hasPlayerAsked = false}, done); });
}

// --- The map

// Shows offers and micro events when the player is in front of a closed gate. The configuration has triggers for each of a city's
// three gates.
CommandEnumerator TriggerManager::ShowOnUnclaimableGateReached(int gateIndex) {
    const TriggerItems activated = MakeAvailable([gateIndex](const Triggers& triggers) {
        const auto& progress = triggers.progress;
        return progress.onClosedGateReached == true || (gateIndex == 0 && progress.onClosedGate1Reached == true) ||
               (gateIndex == 1 && progress.onClosedGate2Reached == true) ||
               (gateIndex == 2 && (progress.onClosedGate3Reached == true || progress.onLastClosedGateReached == true));
    }, /*madeAvailableBefore=*/unseenAdItems);   // offers after an ad, which the player sees later; they count towards the limit
    co_yield Commands::WaitForCall([=, this](Commands::Done done) { Show(activated, {.hasPlayerAsked = false}, done); });
}

// Shows new offers on the map. Unless onlyNewItems is set, also shows running offers again, to remind the player of them.
CommandEnumerator TriggerManager::ShowOnMap(bool onlyNewItems) {
    if (!FTUEManager::GetInstance()->IsRunning()) {
        const auto activated = MakeAvailable([](const Triggers& triggers) { return triggers.onMenu == true; });
        constexpr Placements map = Placements::Foreground;   // the configuration of offers calls the map "foreground"
        const auto placement = onlyNewItems ? Placements::None : map;   // running offers never appear at Placements::None
        Show(activated, {.placement = placement, .hasPlayerAsked = false}, /*afterAction=*/{});
    }
    co_yield Commands::WaitWhile([this] { return IsShowingPopups(); });
}

void TriggerManager::RefreshAvailable() {
    MakeAvailable([](const Triggers& triggers) { return triggers.onMenu == true; });
}

// --- Ending items

void TriggerManager::EndItems(ItemEndReason endReason) {
    offersManager->EndItems(endReason);
    microEventsManager->EndItems(endReason);
}

Engine::Routine TriggerManager::EndSoldOutOffers() {
    co_await Engine::NextFrame{};   // gives the offer's own popup time to end the offer
    offersManager->EndSoldOut();
}

}  // namespace Corvex
