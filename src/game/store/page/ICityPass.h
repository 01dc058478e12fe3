#pragma once

#include <string>

#include "engine/core/Event.h"

namespace Corvex {

// What the shop needs to know about the city pass in order to sell it.
class ICityPass {
public:
    virtual ~ICityPass() = default;
    virtual bool IsPurchasable() const = 0;
    virtual std::string GetRemainingTimeText() const = 0;
    virtual void ShowTicketPurchase() = 0;
    Engine::Event<> onUpdateUI;   // fired when widgets that show the city pass should update themselves
};

}  // namespace Corvex
