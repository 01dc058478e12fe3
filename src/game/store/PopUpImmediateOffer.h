#pragma once

#include <map>
#include <string>

#include "game/popups/framework/PopupBase.h"

namespace Corvex {

// Bundles that are sold together. Still to come.
class ImmediateOfferGroup : public Engine::Component {};

// Offers what the player lacks in that moment. It is still to come: this is what levels take from it.
class PopUpImmediateOffer : public Zuzivaz::PopupBase {
public:
    std::map<std::string, Engine::Handle<ImmediateOfferGroup>> offerGroups;
};

}  // namespace Corvex
