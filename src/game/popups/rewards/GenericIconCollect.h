#pragma once

#include <functional>

#include "engine/animation/Animator.h"

namespace Corvex {

// An icon that flies to its counter, and calls newOnHit when it arrives.
class GenericIconCollect : public Engine::Component {
public:
    virtual void ShowAnim(std::function<void()> newOnHit);
    void Hide();
    void Activate(bool isActive) { GetObject().SetActive(isActive); }

    void Describe(Engine::Fields& fields) override;

private:
    void OnHit();   // called by an event in the animation

    Engine::Handle<Engine::Animator> boosterAnimator;
    std::function<void()> onHit;
};

}  // namespace Corvex
