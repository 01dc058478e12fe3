#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex {

class InterfaceReward;

// Lets the goods of a gift fly to their counters on the screen below the popup. The player already owns these goods.
// But each counter leaves them out until they arrive, so that the player can see it count up.
class GoodsFlight : public Engine::Component {
public:
    struct Passenger {
        Engine::Handle<InterfaceReward> reward;
        CommandLibrary::Token onHold;   // null for goods without a counter, such as souvenirs
    };
    static void Begin(const std::vector<Passenger>& passengers);   // removes the rewards from their popup
    static bool IsUnderWay();
    // True while goods are flying, or a visible counter is counting up. Popups that the player hasn't requested don't open
    // during this time, because they would cover the counter. But they wait for at most watchTimeout frames.
    static bool IsWatched();
    static constexpr int watchTimeout = 360;

protected:
    void OnCreate() override { instance = *this; }

private:
    CommandLibrary::CommandEnumerator Fly(Passenger passenger, double delay);

    static inline Engine::Handle<GoodsFlight> instance;
};

}  // namespace Corvex
