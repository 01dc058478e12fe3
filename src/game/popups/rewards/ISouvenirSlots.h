#pragma once

#include "engine/scene/Transform.h"

namespace Corvex {

class InterfaceReward;

// The places to which souvenirs fly after they have left a gift box.
class ISouvenirSlots {
public:
    virtual ~ISouvenirSlots() = default;
    virtual Engine::Transform& GetSouvenirTarget(const InterfaceReward& reward) = 0;
    virtual void IncreaseCollectableAmount(int souvenirIndex, int amount) = 0;
};

}  // namespace Corvex
