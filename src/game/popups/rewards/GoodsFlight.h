#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"

namespace Corvex {

class InterfaceReward;

// What a gift has shown flies on to whatever counts it on the screen below. The player has it already; it is on hold until it
// arrives, since otherwise its counter would have counted while nobody could see that.
class GoodsFlight : public Engine::Component {
public:
    struct Passenger {
        Engine::Handle<InterfaceReward> reward;
        CommandLibrary::Token onHold;   // none for what nobody counts, as a souvenir
    };
    static void Begin(const std::vector<Passenger>& passengers);   // they leave the popup in which they are
    static bool IsUnderWay();
    static bool IsWatched();   // or what has landed is being counted: whatever would cover that waits, but not for ever
    static constexpr int longestWatch = 360;   // frames

protected:
    void OnCreate() override { instance = *this; }

private:
    CommandLibrary::CommandEnumerator Fly(Passenger passenger, double delay);

    static inline Engine::Handle<GoodsFlight> instance;
};

}  // namespace Corvex
