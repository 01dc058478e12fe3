#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "game/config/liveops/CorvexOffer.h"
#include "game/events/BaseEventsManager.h"
#include "game/words/GoodType.h"

namespace Corvex {

class OfferSetting;

namespace Zuzivaz {
class PopUpImmediateOffer;
}

// Runs the offers: bundles that are on sale for a limited time. Most offers open a popup in the shop or on the map, and then stay
// as a button beside the map. Immediate offers are only shown to players who run out of moves in a level.
class OffersManager : public BaseEventsManager<CorvexOffer, OfferSetting> {
public:
    using Action = std::function<void()>;

    OffersManager(int maxItems, TriggerManager& triggersManager);

    bool HasItems() const override;
    const std::vector<CorvexOffer>& GetAllItems() const override;
    bool HasPrices(const CorvexOffer& offer) const;   // whether the store knows the prices of all bundles that cost money
    void ReleaseUnusedItemsAssets() override;

    // Opens the offer's popup, unless another offer is open. Calls onBoughtAction after each purchase there.
    void ShowOffer(const Item& offerToShow, Placements placement, Action onBoughtAction = {});

    // Offers for players who run out of moves. LoadImmediateOffer() passes the offer to onOfferLoaded, or null if the offer can't
    // be loaded. The callback must make sure that End() is called on the offer.
    using TakeOffer = std::function<void(Engine::Handle<Zuzivaz::PopUpImmediateOffer> offer)>;
    Items GetActiveImmediateOffers();
    CommandLibrary::CommandEnumerator LoadImmediateOffer(Item offerToShow, Placements placement, GoodType goodToContinue,
                                                         TakeOffer onOfferLoaded, Action onBoughtAction,
                                                         std::function<void(bool isBought)> onPurchaseEnded);

    // Removes a sold bundle from the offer's stock. If it was the last bundle of a ladder offer, also grants the ladder's
    // reward, and returns it. Call this in the same frame that grants the bundle, so that both are in the same save.
    std::optional<Bundle> CountPurchase(int numericId, int variantId, const Bundle& bundle);
    void EndSoldOut();

protected:
    void FillActive(Items& items) override;
    bool HasButtonOnMap(const CorvexOffer& offer) const override { return !offer.IsForOutOfMoves(); }
    OfferSetting& FindOrCreateSetting(const CorvexOffer& offer) override;
    bool HasSetting(const CorvexOffer& offer) const override;
    Addressable GetAddressable(const CorvexOffer& offer) const override;

    TriggerItems MakeItemsAvailable(const OccasionFilter& matchesOccasion, const TriggerItems& madeAvailableBefore) override;
    bool CanMakeAvailable(const CorvexOffer& offer, OfferSetting& setting, bool areAllPlacesFree) override;
    bool IsReadyToShow(const CorvexOffer& offer) override;
    void StartOrRemind(const Item& item, Placements placement, CommandLibrary::CommandList& itemsCommands,
                         std::vector<std::shared_ptr<const CorvexOffer>>& startingItems, int freePlaces) override;
    CommandLibrary::CommandDelegate ShowItemPopup(const CorvexOffer& offer, const PopupData& data) override;
    CommandLibrary::CommandDelegate OnPreShowing(const Addressable& addressable, const PopupData& data) override;

private:
    struct UnusedArt;

    void DropMissed();
    void StartArtChecks();
    void StartForOutOfMoves(const Item& item, Placements placement);
    std::vector<UnusedArt> FindUnusedArt();
    CommandLibrary::CommandEnumerator Show(Item item, Placements placement, Action onBoughtAction);
    template <class Data>
    static Data MakeData(const Item& item, Placements placement, Action onBoughtAction);
};

}  // namespace Corvex
