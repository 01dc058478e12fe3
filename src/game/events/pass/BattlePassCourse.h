#pragma once

#include <memory>
#include <optional>

#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

class BattlePassManager;
struct Bundle;

// When a city pass begins and ends for the player. Both happen on the map. What was reached and not taken is granted in the same
// save that ends the pass; the popups only show it. One that the calendar has forgotten is over, too.
class BattlePassCourse {
public:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    explicit BattlePassCourse(BattlePassManager& manager) : manager(manager) {}

    CommandEnumerator Check();     // a pass begins, ends, or will end soon
    void Update();                 // each frame: it may end while the player looks at it, or plays a level

private:
    CommandEnumerator ShowNewPass();
    CommandEnumerator Teach();
    bool CanShowDayLeft() const;

    void LeaveEndedPass();         // its page, which may lie below others

    CommandEnumerator HandOut();
    std::optional<Bundle> Close();   // with all that was left in it

    BattlePassManager& manager;
    bool dayLeftPUShowed = false;
    double nextLookAt = 0;
};

}  // namespace Corvex
