#include "game/events/TriggerManager.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/content/EventAddressables.h"
#include "game/content/OfferAddressables.h"
#include "game/events/offers/IUpdatableContent.h"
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

// Each city has three gates. Some offers appear when the player is in front of a closed gate. Their triggers tell at which gates.
bool IsForClosedGate(const Triggers& triggers, int gateIndex) {
    const auto& progress = triggers.progress;
    if (progress.onClosedGateReached == true) return true;   // for all gates
    switch (gateIndex) {
        case 0: return progress.onClosedGate1Reached == true;
        case 1: return progress.onClosedGate2Reached == true;
        case 2: return progress.onClosedGate3Reached == true || progress.onLastClosedGateReached == true;
        default: return false;
    }
}

std::pair<int, int> GetGoldAndShells() {
    const UserConsumables& owned = GetPlayer().GetConsumables();
    return {owned.GetGold(), owned.GetShell()};
}

}  // namespace

void TriggerManager::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, maxOffers, maxMicroEvents); }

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

// Connects this class to the parts of the game that load art, sell bundles, and take over progress from another phone.
void TriggerManager::OnStart() {
    StartRoutine(CheckIfArtIsOnDevice());
    // Before AddressableManager unloads art, it asks this class which art must stay: see GetDynamicAddressesToStay().
    if (const auto content = DataFramework::Find<AddressableManager>()) content->AddAddressesRegister(*this);
    if (const auto handler = DataFramework::Find<IAPHandler>()) {
        handler->purchaseSucceededWithDetails.Add(*this, [this](const auto&...) { StartRoutine(EndSoldOutOffers()); });
    }
    GetPlayer().GetCloudSync().serverProgressApplied.Add(*this, [] {
        UpdatableContents<CorvexOffer>::UpdateAll();   // the player may have other offers and micro events now
        UpdatableContents<MicroEvent>::UpdateAll();
    });
}

void TriggerManager::OnDestroy() {
    if (const auto content = DataFramework::Find<AddressableManager>()) content->RemoveAddressesRegister(*this);
}

// Runs when the game starts. Players only get a new offer or small event if its art is on the device. Starts to check that for the
// art of all running ones, because new ones can have the same art.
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

// Opens the popups of offers and small events one after another, and then calls afterAction(). `hasPlayerAsked` is true if the
// player has tapped something to see them.
Engine::Routine TriggerManager::RunPopups(CommandList popups, Action afterAction, bool hasPlayerAsked) {
    {
        const CommandLibrary::Token blockOtherOffers = showing.Hold();   // while this exists, no other offers and events appear
        // Each command in `popups` calls OpenPopup(), which reads the next two values. They tell it whether the popup would disturb
        // the player.
        hasPlayerAskedForPopups = hasPlayerAsked;
        popupWhenAsked = PopupManager::GetInstance().GetCurrentPopup();
        for (auto& popup : popups) {
            co_await Engine::While{&PopupManager::IsAnimating};
            co_await Commands::RunOn(std::move(popup), *this);   // separately, so that an error in it doesn't stop the next popup
        }
    }
    if (afterAction) afterAction();
}

// Opens the popup of an offer or a small event, unless that would disturb the player. The command's answer tells whether the popup
// has opened.
CommandLibrary::CommandWithAnswer TriggerManager::OpenPopup(std::string_view type, const Zuzivaz::PopupData& data) {
    PopupManager& popups = PopupManager::GetInstance();
    if (!hasPlayerAskedForPopups) return popups.ShowIfFree(&popups.TakePopup(type), data);   // only opens if they aren't busy
    // The player has tapped something to see this popup. It doesn't open if they have opened something else since then.
    const bool hasPlayerMovedOn = popups.GetCurrentPopup() != popupWhenAsked || popups.IsExpectingPopup();
    if (hasPlayerMovedOn) return {Commands::None(), /*answer=*/std::make_shared<bool>(false)};
    return {popups.ShowPopupAndWait(&popups.TakePopup(type), data), /*answer=*/std::make_shared<bool>(true)};
}

// --- The shop

// Opens the shop, for example if the player can't afford something. New offers appear before the shop. If the player gets gold or
// shells from these offers, the shop doesn't open, because they don't need it any more.
void TriggerManager::ShowShopPopup(PopupShopReason /*reason*/, Action afterAction) {
    const auto isForPlayersWithoutGold = [](const Triggers& triggers) { return triggers.outOfGold.onAnything == true; };
    const auto isForShop = [](const Triggers& triggers) { return triggers.shop.open == true; };
    TriggerItems newOffers = MakeAvailable(isForPlayersWithoutGold);
    // The player can only have a few offers. So the second call needs to know those from the first.
    Append(newOffers, MakeAvailable(isForShop, /*madeAvailableBefore=*/newOffers));
    const auto afterOffers = [=, this, moneyBefore = GetGoldAndShells(), visitsBefore = shopVisits] {
        const bool hasNewMoney = GetGoldAndShells() != moneyBefore;
        const bool hasVisitedShop = shopVisits != visitsBefore;   // the popup of an offer can also lead to the shop
        if (!hasNewMoney && !hasVisitedShop) {
            OpenShop(/*shownBefore=*/newOffers, afterAction);   // they don't appear again when the player leaves the shop
        } else if (afterAction) {
            afterAction();
        }
    };
    Show(newOffers, {.placement = Placements::OpenShop}, afterOffers);
}

// `shownBefore` are the offers that the player has seen before the shop. They don't appear again after it.
void TriggerManager::OpenShop(TriggerItems shownBefore, Action afterAction) {
    ++shopVisits;   // if the player came here from an offer, ShowShopPopup() doesn't open the shop again after the offer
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

// Shows new offers and small events ("items") on the map after a level. Some items only appear if the player has watched an ad
// after the level. ShowAfterAd() has saved them in `unseenAdItems`, and they come first.
CommandEnumerator TriggerManager::ShowAfterBackFromGame(LevelEndgameState levelEnd) {
    if (levelEnd == LevelEndgameState::Abort) co_return;
    const bool hasWon = levelEnd == LevelEndgameState::Won;
    const auto isForThisResult = [hasWon](const Triggers& triggers) {
        return (hasWon ? triggers.returnToMenu.onLevelWon : triggers.returnToMenu.onLevelLost).value_or(false);
    };
    // The player can only have a few items at a time. Those from the ad count, too.
    const TriggerItems itemsForResult = MakeAvailable(isForThisResult, /*madeAvailableBefore=*/unseenAdItems);
    TriggerItems all = unseenAdItems;
    unseenAdItems.clear();
    Append(all, itemsForResult);
    co_yield Commands::WaitForCall([=, this](Commands::Done done) { Show(all, {.hasPlayerAsked = false}, done); });
}

// --- The map

// Cities have gates, which open when the player has done enough. Called when the player is in front of a gate that is still closed.
// Shows the offers and small events for this occasion, and waits until the player has closed them.
CommandEnumerator TriggerManager::ShowOnUnclaimableGateReached(int gateIndex) {
    const auto isForThisGate = [gateIndex](const Triggers& triggers) { return IsForClosedGate(triggers, gateIndex); };
    // The player can only have a few offers. Those that they got for watching an ad count, although they appear later.
    const TriggerItems newItems = MakeAvailable(isForThisGate, /*madeAvailableBefore=*/unseenAdItems);
    co_yield Commands::WaitForCall([=, this](Commands::Done done) { Show(newItems, {.hasPlayerAsked = false}, done); });
}

// Called when the player is on the map. Shows new offers and small events, and waits until the player has closed them. Unless
// `onlyNewItems` is set, also reminds the player of those that they already have.
CommandEnumerator TriggerManager::ShowOnMap(bool onlyNewItems) {
    const bool isTutorialRunning = FTUEManager::GetInstance()->IsRunning();
    if (!isTutorialRunning) {
        const TriggerItems newItems = MakeAvailable([](const Triggers& triggers) { return triggers.onMenu == true; });
        // Reminders only appear in the parts of the game for which they are configured. "Foreground" means the map. `None` has no
        // reminders.
        const Placements placement = onlyNewItems ? Placements::None : Placements::Foreground;
        Show(newItems, {.placement = placement, .hasPlayerAsked = false}, /*afterAction=*/{});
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
