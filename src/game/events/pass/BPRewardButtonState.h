#pragma once

#include "engine/graphics/Image.h"

namespace Corvex {

// Shows if a reward of the city pass has been claimed, can be claimed, is locked
// without the golden ticket, or hasn't been reached yet.
class BPRewardButtonState : public Engine::Component {
public:
    enum class ButtonState { None, Locked, Claimed, Claimable };

    void Show(ButtonState state);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> unclaimObj, claimedObj;
    Engine::Handle<Engine::Image> lockerImage;
};

}  // namespace Corvex
