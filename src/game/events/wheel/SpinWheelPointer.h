#pragma once

#include "engine/scene/Component.h"

namespace Corvex {

// The flexible pointer at the top of a wheel. Each peg of the wheel that passes bends the pointer, which then
// swings back like a spring. The pointer rotates around the pivot of its object.
class SpinWheelPointer : public Engine::Component {
public:
    void PointerJump(bool playSound);            // call this when a peg hits the pointer
    void EnablePhysic() { canSwing = true; }
    void DisablePhysic() { canSwing = false; }   // the pointer stays at the angle that SetAngle() sets
    void SetAngle(float newAngle);               // in degrees; positive in the direction in which the wheel turns

protected:
    void OnEnable() override;
    void OnUpdate() override;

private:
    bool canSwing = false;
    float angle = 0, speed = 0;
};

}  // namespace Corvex
