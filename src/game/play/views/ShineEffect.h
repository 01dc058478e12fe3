#pragma once

#include "engine/graphics/SpriteRenderer.h"

namespace Corvex::Zuzivaz {

// Repeatedly moves a light across the picture of the same object.
class ShineEffect : public Engine::Component {
public:
    float duration = 0.9f, pause = 2.6f;   // in seconds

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
