#pragma once

#include <vector>

#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// Shows how much of some tile sets the player has, and fills up by what was just won.
class ITileSetsProgressPanel {
public:
    virtual ~ITileSetsProgressPanel() = default;
    virtual void InjectData(const std::vector<int>& tileSetIds) = 0;
    virtual CommandLibrary::CommandDelegate AnimateProgressDelegate() = 0;
};

}  // namespace Corvex
