#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// The higher on the screen a sign stands, the further away it looks.
class CitySignScaling : public Engine::Component {
protected:
    void OnLateUpdate() override;
};

}  // namespace Corvex
