#pragma once

#include "engine/graphics/Image.h"
#include "game/widgets/buttons/AnimatableButton.h"

namespace Engine {
class Button;
}

namespace Corvex {

// The streak event's button on the map, which shows how much time is left. What one sees and taps is below it, so that it
// goes on listening while that is hidden.
class StreakEventContainer : public AnimatableButton {
public:
    void UpdateState();
    void OnPressed();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    static bool IsAvailable();

    Engine::Handle<Engine::SceneObject> look;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::Text> timeText;
};

}  // namespace Corvex
