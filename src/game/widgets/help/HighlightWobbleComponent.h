#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// Draws attention to its object, which pulses twice, pauses, and pulses again.
class HighlightWobbleComponent : public Engine::Component {
public:
    void SetPauseSeconds(float seconds);   // length of the pauses; the first one starts now

protected:
    void OnEnable() override;
    void OnDisable() override { StopWobble(); }

private:
    void StartWobble();
    void StopWobble();

    float wobbleOffset = 0;   // pause in seconds; 0 if the object doesn't pulse
    Engine::RunningRoutine wobble;
    Engine::Vector3 restingScale = {1, 1, 1};
};

}  // namespace Corvex::Zuzivaz
