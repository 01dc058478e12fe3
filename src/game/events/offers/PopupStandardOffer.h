#pragma once

#include "game/events/offers/PopupBaseOffer.h"

namespace Corvex::Zuzivaz {

// Some bundles side by side, under a picture of the offer's skin.
class PopupStandardOffer : public PopupBaseOffer {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;
    const Engine::Handle<Offers::BundleCustomSkinComposition>& GetDefaultComposition() const override;
    void LoadAddressableAssets() override;
    CommandLibrary::CommandEnumerator ShowPurchase(Bundle bundle) override;

private:
    Engine::Handle<Engine::Image> offerImage;
    Engine::Handle<Offers::BundleCustomSkinComposition> severalComposition;   // bundles in one popup
};

}  // namespace Corvex::Zuzivaz
