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

// Offers for players who run out of moves and have no shuffle. They are loaded while the level is being played, so that the
// player doesn't have to wait for them.
class OutOfMovesOffers : public Engine::Object {
public:
    using OfferGroups = std::vector<Engine::Handle<Offers::BaseOfferGroup>>;

    ~OutOfMovesOffers() override { Close(); }
    Engine::Routine LoadOOMOffers();
    OfferGroups GetOfferGroups() const;

private:
    void Close();
    static void OnConsumed(bool isBought);

    std::vector<Engine::Handle<PopUpImmediateOffer>> offers;   // loaded, but not visible
};

}  // namespace Corvex::Zuzivaz
