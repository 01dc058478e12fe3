#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex {

// Button at the side of the map. Shows how much time is left to reach the dog. A tap explains the challenge.
class CatchTheDogButton : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Text> timeLeftText;
    Engine::Handle<Engine::Image> passedTimeBar;   // shows the time that has passed
    Engine::Handle<Engine::Button> button;
};

}  // namespace Corvex
