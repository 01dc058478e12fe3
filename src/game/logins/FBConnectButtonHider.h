#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Hides its object while the player is logged in to Facebook.
class FBConnectButtonHider : public Engine::Component {
protected:
    void OnCreate() override;
};

}  // namespace Corvex
