#pragma once

#include "game/events/offers/ImmediateOfferGroup.h"
#include "game/events/offers/PopupBaseOffer.h"

namespace Corvex::Zuzivaz {

// Sells what saves a level. It never opens: out of view, it waits for the popup of the level, which shows its groups and buys
// through it.
class PopUpImmediateOffer : public PopupBaseOffer {
public:
    static Engine::Handle<PopUpImmediateOffer> Prepare(const ImmediateOfferData& data);   // none if it can't be filled
    void End() { Hide(); }
    void ClosePU() override {}   // its time is over: the groups say so
    void OnPassBought();   // which an offer may sell in place of its bundle

protected:
    void UpdatePopup(const PopupData& newData) override;
    CommandLibrary::CommandEnumerator ShowPurchase(Bundle bundle) override;
    void HandlePurchaseFail(const IStore::Product* product) override;

private:
    std::shared_ptr<ImmediateOfferData> immediateData;
};

}  // namespace Corvex::Zuzivaz
