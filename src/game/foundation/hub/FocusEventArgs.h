#pragma once

namespace Corvex {

struct FocusEventArgs {
    bool focus = false;   // the game has it now
};

}  // namespace Corvex
