#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Corvex {

// Whether the store can be shown: it has answered, and the player is known.
class ShopProductManager : public Engine::Component {
public:
    bool IsReady() const { return isReady; }
    Engine::Event<> ready;
    static bool ValidateShopProducts();   // the store knows all that is listed; it is logged what it doesn't
    void TellOfMissing();                 // once he is back from a level

protected:
    void OnStart() override { StartRoutine(WaitForStore()); }

private:
    Engine::Routine WaitForStore();

    bool isReady = false;
    bool wasToldOfMissing = false;   // in this run
};

}  // namespace Corvex
