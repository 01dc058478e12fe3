#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// An icon that looks different while it is selected.
class IconElementBehaviour : public Engine::Component {
public:
    virtual void SetSelected(bool selected) = 0;
};

}  // namespace Corvex
