#pragma once

#include "engine/text/Text.h"

namespace Corvex {

// The button at the side of the map that opens the daily tasks. It shows how many rewards the player can
// claim. The button is hidden until the player has unlocked the tasks.
class InterfaceChallengeButton : public Engine::Component {
public:
    void OnButtonPressed();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override { Refresh(); }

private:
    void Refresh();

    Engine::Handle<Engine::SceneObject> countBubble;
    Engine::Handle<Engine::Text> claimableCount;
};

}  // namespace Corvex
