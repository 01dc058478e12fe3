#pragma once

#include "game/events/offers/BaseOfferGroup.h"

namespace Corvex::Offers {

// A bundle in the popup of a standard offer.
class StandardOfferGroup : public BaseOfferGroup {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdateStockView() override;
    void UpdateAddressableAssets() override;

private:
    Engine::Handle<Engine::SceneObject> stockGO;
    Engine::Handle<Engine::Text> stockText;
    Engine::Handle<Engine::Image> panelImage;
};

}  // namespace Corvex::Offers
