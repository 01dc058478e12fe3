#pragma once

#include <map>

#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Shows the player's progress in some tile sets, and animates what they have just won.
class ITileSetsProgressPanel {
public:
    virtual ~ITileSetsProgressPanel() = default;
    using Stones = std::map<int, int>;                      // number of collected pieces for each tile set ID
    virtual void InjectData(const Stones& justWon) = 0;     // shows the progress before justWon was added
    virtual CommandLibrary::CommandDelegate AnimateProgressDelegate() = 0;
};

}  // namespace Corvex
