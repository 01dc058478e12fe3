#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Keeps an object directly in front of its parent, as seen from the main camera.
class ZPositionHelper : public Engine::Component {
protected:
    void OnLateUpdate() override;
};

}  // namespace Corvex
