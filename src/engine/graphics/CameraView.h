#pragma once

#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphic.h"
#include "engine/graphics/Sprite.h"

namespace Engine {

// Shows the picture of another camera. That camera draws into a texture, which has as many pixels as this object covers
// on the screen.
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
