#pragma once

#include "engine/core/Event.h"
#include "engine/scene/Component.h"

namespace Corvex {

// Tells when the shop can be shown: as soon as the store has answered, and the player's state is loaded.
class ShopProductManager : public Engine::Component {
public:
    bool IsReady() const { return isReady; }
    Engine::Event<> ready;
    // Returns true if the store knows all products in the shop. Logs those that it doesn't know.
    static bool ValidateShopProducts();
    void WarnOfMissingProducts();   // asks the player to restart the game, the next time they are on the map

protected:
    void OnStart() override { StartRoutine(WaitForStore()); }

private:
    Engine::Routine WaitForStore();

    bool isReady = false;
    bool isMissingReported = false;   // the player is asked to restart at most once per session
};

}  // namespace Corvex
