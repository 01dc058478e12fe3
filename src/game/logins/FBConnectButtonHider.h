#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// What it lies on is seen only until the player has signed in where his friends are.
class FBConnectButtonHider : public Engine::Component {
protected:
    void OnCreate() override;
};

}  // namespace Corvex
