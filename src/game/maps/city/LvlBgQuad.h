#pragma once

#include "engine/graphics/SpriteRenderer.h"

namespace Corvex {

// A strip of a city's ground. Its picture fits the roads and keeps its size; on wider screens it goes on mirrored.
class LvlBgQuad : public Engine::Component {
public:
    void SetWidth(float width);

private:
    Engine::SpriteRenderer& GetRenderer() const { return *GetComponent<Engine::SpriteRenderer>(); }

    std::vector<Engine::Handle<Engine::SceneObject>> sides;
};

}  // namespace Corvex
