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

// Decides when offers and micro events appear. At each of a few moments of the game, those that fit it become available;
// then those that may show do, one after another, offers first; and then the game goes on.
class TriggerManager : public Engine::Component, public ITriggers, public IOfferSales, public IAddressesRegister,
                       public Popup::IShop {
public:
    using Action = std::function<void()>;

    // Both know of nothing until the player's state is there.
    OffersManager& GetOffersManager();
    MicroEventsManager& GetMicroEventsManager();
    IMicroEvents& GetMicroEvents() override { return GetMicroEventsManager(); }

    // The moments. Each calls its action once, when what it shows has gone; at once if there is nothing.
    void ShowShopPopup(PopupShopReason reason, Action afterAction) override;   // offers, and then the shop
    void ShowOnCloseStoreWithoutPurchase();
    void ShowBeforeGame(Action afterAction);
    void ShowAfterAd(Action afterAction);   // shows nothing yet: the next moment on the map does
    void RefreshAvailable();                // shows nothing

    // Those on the level map end when what they show has gone.
    CommandLibrary::CommandEnumerator QueueForegroundTrigger(bool withoutReminder);
    CommandLibrary::CommandEnumerator ShowAfterBackFromGame(LevelEndgameState levelEnd);
    CommandLibrary::CommandEnumerator ShowOnUnclaimableGateReached(int gateIndex);

    // What a moment has made available, and what else may show at that place. False if that is nothing, or if the player is
    // busy with a tutorial or with other offers: then the action isn't called.
    struct Occasion {
        Placements placement = {};
        TriggerItems itemsToSkip;           // if they still run
        bool isAsked = true;                // by a tap: else the map must be free
    };
    bool TryShowItemPopup(const TriggerItems& activatedItems, const Occasion& occasion, Action afterLastItemAction);

    // Runs popups one after another, and then the action, however they end. Until then no moment shows any.
    void ShowPopups(CommandLibrary::CommandList popups, Action afterAction = {}, bool isAsked = true);
    bool IsShowingPopups() const { return showing.IsHeld(); }
    CommandLibrary::CommandWithAnswer OpenPopup(std::string_view type, const Zuzivaz::PopupData& data);   // the next: now, or not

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
    using Trigger = OffersManager::Trigger;

    TriggerItems Update(const Trigger& trigger, const TriggerItems& mustBeAlreadyActivated = {});
    void Show(const TriggerItems& activatedItems, const Occasion& occasion, Action afterAction);
    void OpenShop(TriggerItems shownBefore, Action afterAction);
    void AfterShop(TriggerItems shownBefore, bool hasBought, Action afterAction);

    Engine::Routine CacheArt();
    Engine::Routine RunPopups(CommandLibrary::CommandList popups, Action afterAction, bool isAsked);
    Engine::Routine EndSoldOut();

    int maxOffers = 0, maxMicroEvents = 0;   // that may run at once
    std::unique_ptr<OffersManager> offersManager;             // made on first use: reports ask while the hub is being made
    std::unique_ptr<MicroEventsManager> microEventsManager;
    TriggerItems activatedAdItems;           // by an ad, for the next moment
    CommandLibrary::Holders showing;
    Engine::Handle<Zuzivaz::PopupBase> popupBelow;   // over which they open
    bool areAsked = true;
    int shopVisits = 0;
};

}  // namespace Corvex
