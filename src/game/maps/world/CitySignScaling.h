#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// Makes signs smaller towards the top of the screen, so that they look further away.
class CitySignScaling : public Engine::Component {
protected:
    void OnLateUpdate() override;
};

}  // namespace Corvex
