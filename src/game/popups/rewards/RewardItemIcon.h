#pragma once

#include "engine/graphics/Image.h"
#include "game/words/GoodType.h"

namespace Corvex {

// The picture of a good. It glows or throws a shadow, never both.
class RewardItemIcon : public Engine::Component {
public:
    void Show(GoodType type);
    void SetGlow(bool isShown);
    void SetShadowColor(Engine::Color color);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> picture;
    Engine::Handle<Engine::SceneObject> glowObject;    // may be missing
    Engine::Handle<Engine::Image> shadowImage;         // may be missing
};

}  // namespace Corvex
