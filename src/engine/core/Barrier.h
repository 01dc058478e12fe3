#pragma once

#include "engine/core/Log.h"

namespace Engine {

// Runs one call from the engine into game code. An error ends that call alone: it is logged and the frame goes on.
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
