#pragma once

#include "engine/scene/Transform.h"

namespace Corvex {

class InterfaceReward;

// Where a gift box sends the souvenirs that were in it.
class ISouvenirSlots {
public:
    virtual ~ISouvenirSlots() = default;
    virtual Engine::Transform& GetSouvenierTarget(const InterfaceReward& reward) = 0;
    virtual void IncreaseCollectableAmount(int souvenirIndex, int amount) = 0;
};

}  // namespace Corvex
