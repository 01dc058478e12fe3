#pragma once

#include "game/events/offers/ImmediateOfferGroup.h"
#include "game/events/offers/PopupBaseOffer.h"

namespace Corvex::Zuzivaz {

// Sells what saves a level. It waits out of view: the popup of the level shows its groups, which buy through it.
class PopUpImmediateOffer : public PopupBaseOffer {
public:
    bool IsOOMOffer() const override { return true; }
    void OnPassBought();   // which an offer may sell in place of its bundle

protected:
    void UpdatePopup(const PopupData& newData) override;
    void HandlePurchaseSuccess(const IStore::Product* product, const PurchaseResult& result) override;
    void HandlePurchaseFail(const IStore::Product* product) override;

private:
    CommandLibrary::CommandEnumerator ShowPurchase(Bundle bundle);

    std::shared_ptr<ImmediateOfferData> immediateData;
};

}  // namespace Corvex::Zuzivaz
