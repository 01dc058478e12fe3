#pragma once

#include "engine/scene/Component.h"

namespace Corvex::Zuzivaz {

// Pulses twice, rests, and pulses again: look here.
class HighlightWobbleComponent : public Engine::Component {
public:
    void SetWobbleOffset(float seconds);   // of rest; it begins with the first

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void StartWobble();

    float wobbleOffset = 0;
    Engine::RunningRoutine wobble;
    Engine::Vector3 restingScale = {1, 1, 1};
};

}  // namespace Corvex::Zuzivaz
