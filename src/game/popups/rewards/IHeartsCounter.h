#pragma once

#include "game/foundation/commands/Holders.h"
#include "game/words/GoodType.h"

namespace Corvex {

// The player's lives at the top of a screen.
class IHeartsCounter {
public:
    virtual ~IHeartsCounter() = default;
    [[nodiscard]] virtual CommandLibrary::Token Hold(GoodType type, int amount) = 0;   // what flies to it alone
};

}  // namespace Corvex
