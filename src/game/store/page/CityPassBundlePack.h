#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Purchasable {

// Sells the season's pass on its card, and counts down how long it still runs.
class CityPassBundlePack : public Engine::Component {
protected:
    void OnCreate() override;
    void OnUpdate() override;
};

}  // namespace Corvex::Purchasable
