#pragma once

#include "engine/animation/Animator.h"
#include "game/events/offers/BaseOfferGroup.h"

namespace Corvex::Offers {

// A step of a ladder offer in PopupPageLadderOffer. Its lock opens when the player can buy the step.
class PageLadderOfferGroup : public BaseOfferGroup {
public:
    void SetContent(const Sale& newSale, const Bundle& newBundle, const BundleLayouts& newLayouts) override;
    void Unlock();
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdateBuyButton() override;
    void UpdateStockView() override;
    void UpdateAddressableAssets() override;

private:
    void ShowButton();

    Engine::Handle<Engine::SceneObject> lockGO;
    Engine::Handle<Engine::Image> panelImage, arrowImage, lockTop, lockBottom;
    Engine::Handle<Engine::Animator> lockAnimator;
    bool isUnlocked = false;
};

}  // namespace Corvex::Offers
