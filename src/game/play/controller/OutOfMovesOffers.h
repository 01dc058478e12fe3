#pragma once

#include <map>
#include <string>

#include "engine/scene/Routine.h"

namespace Corvex {
class CorvexOffer;
class ImmediateOfferGroup;
}  // namespace Corvex

namespace Corvex::Zuzivaz {

// Offers for who runs out of moves and has no shuffle. They are prepared while he plays, so that he need not wait for
// them.
class OutOfMovesOffers : public Engine::Object {
public:
    using OfferGroups = std::map<std::string, Engine::Handle<ImmediateOfferGroup>>;

    Engine::Routine LoadOOMOffers();
    const OfferGroups& GetOfferGroups() const { return offerGroups; }

private:
    static bool CanPurchaseOOM(const CorvexOffer& offer);   // the store knows the prices
    static void OnConsumed(bool isBought);

    OfferGroups offerGroups;
};

}  // namespace Corvex::Zuzivaz
