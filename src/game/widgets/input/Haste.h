#pragma once

#include <functional>

#include "game/foundation/commands/Holders.h"

namespace Corvex {

// What a player only watches, he may have seen before. As long as somebody keeps the token, a tap lets time run so fast that all
// that moves is at its end in a moment: in its order, and with all that it sets off. What needs him then comes at the usual pace.
class Haste {
public:
    static CommandLibrary::Token Offer(std::function<bool()> isWatched);   // and nothing else lies over it
    static bool IsOffered();
};

}  // namespace Corvex
