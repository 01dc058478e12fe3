#pragma once

#include "engine/graphics/SpriteRenderer.h"

namespace Corvex {

// A horizontal strip of a city's background. The picture isn't stretched, because it must fit the road. On wide screens,
// more pictures are added at both sides.
class LvlBgQuad : public Engine::Component {
public:
    void SetWidth(float width);

protected:
    void Describe(Engine::Fields& fields) override;

private:
    void AddPictureAtEachSide();

    Engine::SpriteRef left, right;
    std::vector<Engine::Handle<Engine::SceneObject>> sidePictures;   // left and right pictures in turn, from the strip outwards
};

}  // namespace Corvex
