#pragma once

#include "engine/graphics/SpriteRenderer.h"
#include "game/popups/rewards/GenericIconCollect.h"

namespace Corvex {

// The super booster that was won, on its way to its button.
class SuperBoosterIconCollect : public GenericIconCollect {
public:
    void ShowAnim(std::function<void()> newOnHit) override;
    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::SpriteRenderer> icon;
};

}  // namespace Corvex
