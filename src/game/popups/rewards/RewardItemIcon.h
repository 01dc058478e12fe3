#pragma once

#include "engine/graphics/Image.h"
#include "game/words/GoodType.h"

namespace Corvex {

// The icon of a good, with either a glow or a shadow.
class RewardItemIcon : public Engine::Component {
public:
    void Show(GoodType type);
    void SetGlow(bool isShown);
    void SetShadowColor(Engine::Color color);

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> picture;
    Engine::Handle<Engine::SceneObject> glowObject;    // may be null
    Engine::Handle<Engine::Image> shadowImage;         // may be null
};

}  // namespace Corvex
