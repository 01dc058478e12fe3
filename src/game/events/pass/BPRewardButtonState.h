#pragma once

#include "engine/graphics/Image.h"

namespace Corvex {

// How a reward of the pass looks: taken, waiting to be taken, locked without the ticket, or still ahead.
class BPRewardButtonState : public Engine::Component {
public:
    enum class ButtonState { None, Locked, Claimed, UnClaimed };

    void Show(ButtonState state);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SceneObject> unclaimObj, claimedObj;
    Engine::Handle<Engine::Image> lockerImage;
};

}  // namespace Corvex
