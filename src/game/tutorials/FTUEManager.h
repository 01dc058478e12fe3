#pragma once

#include "engine/core/Event.h"

namespace Corvex {

// Runs the tutorials. They are still to come: none runs, and none was played.
class FTUEManager {
public:
    static FTUEManager* GetInstance() {
        static FTUEManager instance;
        return &instance;
    }

    Engine::Event<> onFTUEStart;

    bool IsRunning() const { return false; }
    template <class FTUE> bool IsRunningFTUE() const { return false; }
    template <class FTUE> bool HasPlayedFTUE() const { return false; }

    bool GetMapScrollBlocked() const { return false; }
    static bool GetBackButtonBlocked() { return false; }
};

}  // namespace Corvex
