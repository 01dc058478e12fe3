#pragma once

#include "engine/animation/Animator.h"
#include "game/events/offers/BaseOfferGroup.h"

namespace Corvex::Offers {

// A step of a ladder on one of the panels of a page. Its lock jumps open when its turn comes.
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
