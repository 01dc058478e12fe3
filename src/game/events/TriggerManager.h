#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>

#include "engine/scene/Component.h"
#include "game/content/AddressableManager.h"
#include "game/events/MicroEventsManager.h"
#include "game/events/OffersManager.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"
#include "game/popups/framework/IShop.h"
#include "game/state/ports/ITriggers.h"
#include "game/store/purchases/IOfferSales.h"

namespace Corvex {

namespace Zuzivaz {
class PopupBase;
}

// Decides when offers and micro events appear. They only appear on certain occasions, for example when the
// player opens the shop. On each occasion, all items with a matching trigger become available. Their popups then
// open one after another, offers first.
class TriggerManager : public Engine::Component, public ITriggers, public IOfferSales, public IAddressesRegister,
                       public Popup::IShop {
public:
    using Action = std::function<void()>;

    // Neither manager has any items until the player's state is loaded.
    OffersManager& GetOffersManager();
    MicroEventsManager& GetMicroEventsManager();
    IMicroEvents& GetMicroEvents() override { return GetMicroEventsManager(); }

    // The occasions on which offers and micro events can appear. Each of these functions calls its action exactly once: after the
    // last popup has closed, or at once if there is no popup.
    //
    // ShowShopPopup() shows offers before it opens the shop. If the player gets gold or shells from an offer, the shop doesn't
    // open.
    void ShowShopPopup(PopupShopReason reason, Action afterAction) override;
    void ShowOnCloseStoreWithoutPurchase();
    void ShowBeforeGame(Action afterAction);
    void ShowAfterAd(Action afterAction);   // only makes items available; their popups open on the map
    void RefreshAvailable();                // only makes items available

    // Occasions on the level map. These commands end after their last popup has closed.
    CommandLibrary::CommandEnumerator ShowOnMap(bool onlyNewItems);
    CommandLibrary::CommandEnumerator ShowAfterBackFromGame(LevelEndgameState levelEnd);
    CommandLibrary::CommandEnumerator ShowOnUnclaimableGateReached(int gateIndex);

    struct Occasion {
        Placements placement = {};
        TriggerItems itemsToSkip;   // items that were just shown, and shouldn't open again
        bool hasPlayerAsked = true;   // whether they have tapped something; otherwise, popups only open while they aren't busy
    };

    // Shows activatedItems, and all other items that may appear at this placement. Returns false without calling the action if
    // there is nothing to show, or if a tutorial or other popups of this class are open.
    bool TryShowItemPopup(const TriggerItems& activatedItems, const Occasion& occasion, Action afterLastItemAction);

    // Opens the popups one after another, and then calls the action, even if a popup fails. No other offers or
    // micro events appear before that.
    void ShowPopups(CommandLibrary::CommandList popups, Action afterAction = {}, bool hasPlayerAsked = true);
    bool IsShowingPopups() const { return showing.IsHeld(); }

    // Opens a popup. Only call this from a command that was passed to ShowPopups(). If the popup can't
    // open now, the command's answer is false, and the popup isn't queued.
    CommandLibrary::CommandWithAnswer OpenPopup(std::string_view type, const Zuzivaz::PopupData& data);

    void EndItems(ItemEndReason endReason) override;
    std::optional<Bundle> CountPurchase(int numericId, int variantId, const Bundle& bundle) override {
        return offersManager->CountPurchase(numericId, variantId, bundle);
    }
    std::set<std::string> GetDynamicAddressesToStay() const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    using OccasionFilter = OffersManager::OccasionFilter;

    TriggerItems MakeAvailable(const OccasionFilter& matchesOccasion, const TriggerItems& madeAvailableBefore = {});
    void Show(const TriggerItems& activatedItems, const Occasion& occasion, Action afterAction);
    void OpenShop(TriggerItems shownBefore, Action afterAction);
    void AfterShop(TriggerItems shownBefore, bool hasBought, Action afterAction);

    Engine::Routine CheckIfArtIsOnDevice();
    Engine::Routine RunPopups(CommandLibrary::CommandList popups, Action afterAction, bool hasPlayerAsked);
    Engine::Routine EndSoldOutOffers();

    int maxOffers = 0, maxMicroEvents = 0;   // how many can be active at the same time
    std::unique_ptr<OffersManager> offersManager;   // created on first use, which can be before OnCreate()
    std::unique_ptr<MicroEventsManager> microEventsManager;
    TriggerItems unseenAdItems;              // made available by an ad, but not shown yet
    CommandLibrary::Holders showing;
    Engine::Handle<Zuzivaz::PopupBase> popupWhenAsked;   // the popup that was open when ShowPopups() was called
    bool hasPlayerAskedForPopups = true;   // whether OpenPopup() may open popups while the player is busy
    int shopVisits = 0;   // how often the shop was opened, to notice if the player opened it from an offer
};

}  // namespace Corvex
