#pragma once

#include <map>

#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Shows how much of some tile sets the player has, and fills up by what was just won.
class ITileSetsProgressPanel {
public:
    virtual ~ITileSetsProgressPanel() = default;
    using Stones = std::map<int, int>;                      // by tile set
    virtual void InjectData(const Stones& justWon) = 0;     // it begins as before they came
    virtual CommandLibrary::CommandDelegate AnimateProgressDelegate() = 0;
};

}  // namespace Corvex
