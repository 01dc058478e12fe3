#pragma once

#include "engine/graphics/Image.h"

namespace Corvex::UI {

// One of the dots below a row of pages.
class ScrollViewDots : public Engine::Component {
public:
    void SetActive() { image->SetSprite(active); }
    void SetInActive() { image->SetSprite(inActive); }

    void Describe(Engine::Fields& fields) override;

private:
    Engine::Handle<Engine::Image> image;
    Engine::SpriteRef active, inActive;
};

}  // namespace Corvex::UI
