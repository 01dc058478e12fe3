#pragma once

#include "game/events/offers/PopupBaseOffer.h"

namespace Corvex::Zuzivaz {

// Shows a few bundles side by side, below a picture from the offer's skin.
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
    Engine::Handle<Offers::BundleCustomSkinComposition> severalComposition;   // used if the offer has more than one bundle
};

}  // namespace Corvex::Zuzivaz
