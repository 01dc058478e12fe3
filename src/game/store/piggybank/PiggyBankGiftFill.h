#pragma once

#include "engine/animation/Animator.h"

namespace Corvex {

class GiftBox;
class PiggyBankStatusIcon;

// A piggy bank that appears next to a gift box after a won level. It collects the gold from the box, and disappears again.
class PiggyBankGiftFill : public Engine::Component {
public:
    // Shows how the gold in the piggy bank grows from `goldBefore` to `goldBefore + addedGold` when it arrives from the box. The
    // new amount has already been saved.
    void Show(const GiftBox& box, int goldBefore, int addedGold);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Animator> fillAnimator;
    Engine::Handle<PiggyBankStatusIcon> piggyIcon;
};

}  // namespace Corvex
