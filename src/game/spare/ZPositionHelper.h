#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Stays just before its parent, as the camera sees it.
class ZPositionHelper : public Engine::Component {
protected:
    void OnLateUpdate() override;
};

}  // namespace Corvex
