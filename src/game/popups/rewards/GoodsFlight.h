#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/words/GoodType.h"

namespace Corvex {

class InterfaceReward;

// What a gift has shown flies on to whatever counts it on the screen below. The player has it already; counters leave it
// out until it arrives, since otherwise they would have counted while nobody could see them.
class GoodsFlight : public Engine::Component {
public:
    // Goods of one kind are on their way until the last copy of their ticket is gone.
    struct Goods {
        GoodType type;
        int count;
    };
    using Ticket = std::shared_ptr<const Goods>;
    static Ticket Announce(Goods goods);
    static int CountExpected(GoodType type);

    struct Passenger {
        Engine::Handle<InterfaceReward> reward;
        Ticket ticket;   // none for what nobody counts, as a souvenir
    };
    static void Begin(const std::vector<Passenger>& passengers);   // they leave the popup in which they are
    static bool IsUnderWay();

protected:
    void OnCreate() override { instance = *this; }

private:
    CommandLibrary::CommandEnumerator Fly(Passenger passenger, double delay);

    static inline Engine::Handle<GoodsFlight> instance;
    static inline std::vector<std::weak_ptr<const Goods>> announced;
};

}  // namespace Corvex
