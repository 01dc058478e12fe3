#pragma once

#include "engine/scene/Component.h"
#include "game/words/PoolableEventGroupTags.h"

namespace Corvex::Zuzivaz {

// The main component of an object that is put away and used again.
class PoolableBehaviour : public Engine::Component {
public:
    virtual void Restore() = 0;   // called when it has been put away
    virtual PoolableEventGroupTags GetEventGroup() const { return PoolableEventGroupTags::ObjectPool; }
};

}  // namespace Corvex::Zuzivaz
