#pragma once

#include "engine/scene/Routine.h"

namespace Corvex {

// A service that the hub starts: each Start runs to its end before the next begins, and then each LateStart.
class IStartable {
public:
    virtual ~IStartable() = default;
    virtual Engine::Routine Start() = 0;
    virtual Engine::Routine LateStart() = 0;
};

}  // namespace Corvex
