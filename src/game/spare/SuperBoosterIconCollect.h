#pragma once

#include "engine/graphics/SpriteRenderer.h"
#include "game/popups/rewards/GenericIconCollect.h"

namespace Corvex {

// The icon of the super booster that the player has won. It flies to the booster's button.
class SuperBoosterIconCollect : public GenericIconCollect {
public:
    void ShowAnim(std::function<void()> newOnHit) override;
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SpriteRenderer> icon;
};

}  // namespace Corvex
