#pragma once

#include "engine/core/Log.h"

namespace Engine {

// Calls a function and logs any exception, so that a mistake in the game's code doesn't end the whole frame. Returns
// false if there was an exception. `where` is added to the log.
template <class F>
bool Guard(F&& call, std::string_view where = {}) {
    try {
        call();
        return true;
    } catch (...) {
        Log::WriteException(std::current_exception(), where);
        return false;
    }
}

}  // namespace Engine
