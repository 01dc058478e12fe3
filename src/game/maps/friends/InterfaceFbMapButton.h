#pragma once

#include "engine/ui/Button.h"

namespace Corvex {

// Beside the road, until the player has signed in where his friends are: then they show on the map.
class InterfaceFbMapButton : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Button> button;
};

}  // namespace Corvex
