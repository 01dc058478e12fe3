#pragma once

#include "game/events/offers/PopupBaseOffer.h"

namespace Corvex::Zuzivaz {

// Some bundles side by side, under a picture of the offer's skin.
class PopupStandardOffer : public PopupBaseOffer {
public:
    float GetBgAlpha() const override { return 0.75f; }
    void Describe(Engine::Fields& fields) override;

protected:
    void LoadAddressableAssets() override;
    void HandlePurchaseSuccess(const IStore::Product* product, const PurchaseResult& result) override;

private:
    CommandLibrary::CommandEnumerator ShowPurchase(Bundle bundle);

    Engine::Handle<Engine::Image> offerImage;
};

}  // namespace Corvex::Zuzivaz
