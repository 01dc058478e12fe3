#pragma once

#include "engine/animation/Animator.h"

namespace Corvex {

class GiftBox;
class PiggyBankStatusIcon;

// After a won level the pig comes to the opened gift box that has gold for it, takes it in, and leaves.
class PiggyBankGiftFill : public Engine::Component {
public:
    // `gold` is what the bank held before. It fills up by `added` as that arrives from the box.
    void Show(const GiftBox& box, int gold, int added);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Animator> fillAnimator;
    Engine::Handle<PiggyBankStatusIcon> piggyIcon;
};

}  // namespace Corvex
