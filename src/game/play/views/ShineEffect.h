#pragma once

#include "engine/graphics/SpriteRenderer.h"

namespace Corvex::Zuzivaz {

// Lets a light run over the picture of its object again and again, as long as it is enabled.
class ShineEffect : public Engine::Component {
public:
    float duration = 0.9f, pause = 2.6f;   // seconds

    void Describe(Engine::Fields& fields) override;

protected:
    void OnEnable() override;
    void OnUpdate() override;
    void OnDisable() override;

private:
    void Show(float position);

    Engine::Handle<Engine::SpriteRenderer> renderer;
    float elapsed = 0;
};

}  // namespace Corvex::Zuzivaz
