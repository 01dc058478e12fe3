#pragma once

#include "engine/animation/Animator.h"

namespace Corvex {

class PiggyBankStatusIcon;

// After a won level the pig comes to the opened gift box that has gold for it, takes it in, and leaves.
class PiggyBankGiftFill : public Engine::Component {
public:
    void Show(const Engine::Transform& box, int gold, int added);   // so much was in the bank, which has both by now

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Animator> fillAnimator;
    Engine::Handle<PiggyBankStatusIcon> piggyIcon;
};

}  // namespace Corvex
