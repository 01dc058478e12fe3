#pragma once

#include "engine/scene/Component.h"
#include "game/words/PoolableEventGroupTags.h"

namespace Corvex::Zuzivaz {

// Base class for the main component of objects that ObjectPool reuses.
class PoolableBehaviour : public Engine::Component {
public:
    virtual void Restore() = 0;   // called when the object returns to the pool
    virtual PoolableEventGroupTags GetEventGroup() const { return PoolableEventGroupTags::ObjectPool; }
};

}  // namespace Corvex::Zuzivaz
