#pragma once

#include "engine/ui/Button.h"

namespace Corvex {

// Button beside the road that lets the player log in with Facebook, to see their friends on the map.
class InterfaceFbMapButton : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<Engine::Button> button;
};

}  // namespace Corvex
