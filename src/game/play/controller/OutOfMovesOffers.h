#pragma once

#include <vector>

#include "engine/scene/Routine.h"

namespace Corvex {
namespace Offers {
class BaseOfferGroup;
}
}  // namespace Corvex

namespace Corvex::Zuzivaz {

class PopUpImmediateOffer;

// Offers for who runs out of moves and has no shuffle. They are prepared while he plays, so that he need not wait for
// them.
class OutOfMovesOffers : public Engine::Object {
public:
    using OfferGroups = std::vector<Engine::Handle<Offers::BaseOfferGroup>>;

    ~OutOfMovesOffers() override { Close(); }
    Engine::Routine LoadOOMOffers();
    OfferGroups GetOfferGroups() const;

private:
    void Close();
    static void OnConsumed(bool isBought);

    std::vector<Engine::Handle<PopUpImmediateOffer>> offers;   // out of view
    int loads = 0;                                             // what an earlier one brings is too late
};

}  // namespace Corvex::Zuzivaz
