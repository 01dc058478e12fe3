#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Purchasable {

// Fills the shop item that sells the city pass, and shows how much time is left.
class CityPassBundlePack : public Engine::Component {
protected:
    void OnCreate() override;
    void OnUpdate() override;
};

}  // namespace Corvex::Purchasable
