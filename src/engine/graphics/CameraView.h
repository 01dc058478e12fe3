#pragma once

#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphic.h"
#include "engine/graphics/Sprite.h"

namespace Engine {

// Shows in its rectangle what another camera sees. That camera draws into a texture of as many pixels as the rectangle
// has on the screen.
class CameraView : public Graphic {
public:
    Handle<Camera> camera;

    void Draw(Batch& batch) override;
    void Describe(Fields& fields) override;

protected:
    void OnLateUpdate() override;

private:
    SpriteRef picture;
};

}  // namespace Engine
