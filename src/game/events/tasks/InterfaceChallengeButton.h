#pragma once

#include "engine/text/Text.h"

namespace Corvex {

// The day's tasks at the side of the map, with the number of gifts that wait there. It comes once the player is far enough.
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
