#include "engine/graphics/CameraView.h"

#include "engine/graphics/Batch.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ComponentTypes.h"

namespace Engine {

REGISTER_COMPONENT(CameraView)

void CameraView::Describe(Fields& fields) {
    Graphic::Describe(fields);
    AUTHORED(fields, camera);
}

void CameraView::OnLateUpdate() {
    const float density = GetComponentInParent<Canvas>() ? Canvas::GetScaleFactor() : Sprite::pixelsPerUnit;
    const Vector2 size = glm::max(glm::round(GetTransform().GetSize() * density), Vector2(1));
    if (!camera || (picture && camera->target == picture->texture && picture->size == size)) return;
    camera->target = std::make_shared<Texture>(static_cast<int>(size.x), static_cast<int>(size.y));
    picture = Sprite::Make(camera->target);
}

void CameraView::Draw(Batch& batch) {
    if (picture) batch.Draw(picture.get(), GetTransform().GetRect());
}

}  // namespace Engine
