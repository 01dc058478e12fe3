#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"

namespace Corvex {

// At the side of the map: how long the dog still waits, and what it is about.
class CatchTheDogButton : public Engine::Component {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Text> buttonText;
    Engine::Handle<Engine::Image> fillImg;   // the time that has passed
    Engine::Handle<Engine::Button> button;
};

}  // namespace Corvex
