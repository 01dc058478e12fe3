#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// The tongue at the top of a wheel: each peg that passes bends it, and it swings back like a spring. It turns about its own pivot.
class SpinWheelPointer : public Engine::Component {
public:
    void PointerJump(bool playSound);          // a peg has hit it
    void EnablePhysic() { isFree = true; }
    void DisablePhysic() { isFree = false; }   // SetAngle holds it
    void SetAngle(float newAngle);             // degrees, as the wheel turns

protected:
    void OnEnable() override;
    void OnUpdate() override;

private:
    bool isFree = false;
    float angle = 0, speed = 0;
};

}  // namespace Corvex
