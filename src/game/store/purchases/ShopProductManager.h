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

protected:
    void OnStart() override { StartRoutine(WaitForStore()); }

private:
    Engine::Routine WaitForStore();

    bool isReady = false;
};

}  // namespace Corvex
