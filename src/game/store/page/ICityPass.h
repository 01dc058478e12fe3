#pragma once

#include <string>

#include "engine/core/Event.h"

namespace Corvex {

// What the shop asks the season's pass, which it sells above all else while one runs.
class ICityPass {
public:
    virtual ~ICityPass() = default;
    virtual bool IsPurchasable() const = 0;
    virtual std::string GetRemainingTimeText() const = 0;
    virtual void ShowTicketPurchase() = 0;
    Engine::Event<> onUpdateUI;   // widgets look again
};

}  // namespace Corvex
