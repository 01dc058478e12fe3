#pragma once

#include "game/foundation/commands/Holders.h"
#include "game/words/GoodType.h"

namespace Corvex {

// The counter for the player's lives at the top of a screen.
class IHeartsCounter {
public:
    virtual ~IHeartsCounter() = default;
    // While the token is held, the counter leaves out `amount`, because the lives are still flying to the counter.
    [[nodiscard]] virtual CommandLibrary::Token Hold(GoodType type, int amount) = 0;
};

}  // namespace Corvex
