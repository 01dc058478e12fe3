#pragma once

#include "engine/scene/Routine.h"

namespace Corvex {

// Ads start last of all services: once the player was asked what they may know of him.
class IAdsStart {
public:
    virtual ~IAdsStart() = default;
    virtual Engine::Routine StartWithConsent() = 0;
};

}  // namespace Corvex
