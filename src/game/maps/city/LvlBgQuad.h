#pragma once

#include "engine/graphics/SpriteRenderer.h"

namespace Corvex {

// A strip of a city's ground. Its picture fits the roads and keeps its size; on wider screens the land goes on beside it.
class LvlBgQuad : public Engine::Component {
public:
    void SetWidth(float width);

protected:
    void Describe(Engine::Fields& fields) override;

private:
    void AddSides();

    Engine::SpriteRef left, right;
    std::vector<Engine::Handle<Engine::SceneObject>> sides;   // in pairs, from the strip outwards
};

}  // namespace Corvex
