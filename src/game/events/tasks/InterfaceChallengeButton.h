#pragma once

#include "engine/text/Text.h"

namespace Engine {
class Button;
}

namespace Corvex {

// The day's tasks at the side of the map, with the number of gifts that wait there. It comes once the player is far enough.
class InterfaceChallengeButton : public Engine::Component {
public:
    void OnButtonPressed();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::SceneObject> container, countBubble;
    Engine::Handle<Engine::Button> button;
    Engine::Handle<Engine::Text> claimableCount;
    int shownCount = -1;
};

}  // namespace Corvex
