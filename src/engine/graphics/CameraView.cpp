#include "engine/graphics/CameraView.h"

#include "engine/graphics/Batch.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ComponentTypes.h"

namespace Engine {

REGISTER_COMPONENT(CameraView)

void CameraView::Describe(Fields& fields) {
    Graphic::Describe(fields);
    LIST_FIELDS(fields, camera);
}

// Shows what another camera sees, like a television. Gives that camera a texture with as many pixels as this object covers on the
// screen, and a new one if the size has changed.
void CameraView::OnLateUpdate() {
    const float pixelsPerUnit = GetComponentInParent<Canvas>() ? Canvas::GetScaleFactor() : Sprite::pixelsPerUnit;
    const Vector2 size = glm::max(glm::round(GetTransform().GetSize() * pixelsPerUnit), Vector2(1));
    if (!camera) return;
    const bool isUpToDate = picture && camera->target == picture->texture && picture->size == size;
    if (isUpToDate) return;
    camera->target = std::make_shared<Texture>(static_cast<int>(size.x), static_cast<int>(size.y));
    picture = Sprite::Make(camera->target);
}

void CameraView::Draw(Batch& batch) {
    if (picture) batch.Draw(picture.get(), GetTransform().GetRect());
}

}  // namespace Engine
