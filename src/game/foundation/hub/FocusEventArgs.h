#pragma once

namespace Corvex {

struct FocusEventArgs {
    bool focus = false;   // true if the game has gained the focus, false if it has lost it
};

}  // namespace Corvex
