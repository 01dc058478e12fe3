#pragma once

#include "engine/scene/Routine.h"

namespace Corvex {

// A service that the hub starts. The hub runs Start() of all services, one after another, and then LateStart() in the same order.
class IStartable {
public:
    virtual ~IStartable() = default;
    virtual Engine::Routine Start() = 0;
    virtual Engine::Routine LateStart() = 0;
};

}  // namespace Corvex
