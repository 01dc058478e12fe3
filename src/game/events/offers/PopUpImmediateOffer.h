#pragma once

#include "game/events/offers/ImmediateOfferGroup.h"
#include "game/events/offers/PopupBaseOffer.h"

namespace Corvex::Zuzivaz {

// Sells a bundle to players who have run out of moves in a level. This popup is never visible. The out-of-moves popup shows the
// bundle, and uses this class to handle the purchase.
class PopUpImmediateOffer : public PopupBaseOffer {
public:
    // Returns null if the offer can't be shown.
    static Engine::Handle<PopUpImmediateOffer> Prepare(const ImmediateOfferData& data);
    void End() { ReturnToPool(); }
    void ClosePopup() override {}   // does nothing when the offer's time is up, because the bundles hide themselves
    void OnPassBought();   // call this if the player has bought the city pass that the offer sells

protected:
    void UpdatePopup(const PopupData& newData) override;
    CommandLibrary::CommandEnumerator ShowPurchase(Bundle bundle) override;
    void HandlePurchaseFail() override;

private:
    std::shared_ptr<ImmediateOfferData> immediateData;
};

}  // namespace Corvex::Zuzivaz
