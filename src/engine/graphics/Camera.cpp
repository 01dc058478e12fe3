#include "engine/graphics/Camera.h"

#include "engine/graphics/Screen.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/RenderLayers.h"

namespace Engine {
namespace {

std::vector<Camera*> cameras;

}  // namespace

REGISTER_COMPONENT(Camera)

bool FieldText<RenderLayerMask>::Read(const FieldSource& source, RenderLayerMask& value) {
    value = GetRenderLayerMask(source.text);
    return true;
}

void Camera::Describe(Fields& fields) {
    LIST_FIELDS(fields, orthographicSize, depth, layers, background, clears);
}

void Camera::OnEnable() { cameras.push_back(this); }
void Camera::OnDisable() { std::erase(cameras, this); }

// Returns all enabled cameras in drawing order: those with a smaller `depth` draw first.
const std::vector<Camera*>& Camera::GetAll() {
    for (auto next = cameras.begin(); next != cameras.end(); ++next) {   // insertion sort: cameras are nearly always in order
        const auto place =
            std::upper_bound(cameras.begin(), next, *next, [](auto a, auto b) { return a->depth < b->depth; });
        std::rotate(place, next, next + 1);
    }
    return cameras;
}

Handle<Camera> Camera::GetMain() {
    const auto found =
        std::ranges::find(cameras, "MainCamera", [](const Camera* each) { return each->GetObject().GetTag(); });
    return found == cameras.end() ? nullptr : *found;
}

Vector2 Camera::GetTargetSize() const { return target ? target->GetSize() : Screen::GetSize(); }

Rect Camera::GetPixelRect() const { return {rect.min * GetTargetSize(), rect.size * GetTargetSize()}; }
void Camera::SetPixelRect(Rect pixels) { rect = {pixels.min / GetTargetSize(), pixels.size / GetTargetSize()}; }

float Camera::GetAspect() const {
    const Vector2 size = GetPixelRect().size;
    return aspect.value_or(size.x / size.y);
}

// Returns the transformation that tells where a point of the world appears on the camera's target: the screen or a texture. The
// target goes from -1 to 1 on both axes. The camera may fill only a part of it (`rect`, from 0 to 1).
Affine Camera::GetView() const {
    const Vector2 halfViewSize(orthographicSize * GetAspect(), orthographicSize);   // half of what the camera shows, in world units
    // Half of what the whole target would show. For example, if the camera fills only half of the target, that is twice as much.
    const Vector3 halfTargetSize(halfViewSize / rect.size, 1);     // 1 leaves z unchanged
    const Vector3 viewCenter(rect.GetCenter() * 2.0f - 1.0f, 0);   // converted from 0…1 to -1…1

    // Move and turn the world, so that the camera is at the origin and looks straight ahead.
    const glm::mat3 rotation = glm::mat3_cast(glm::inverse(GetTransform().GetRotation()));
    const Vector3 shift = -(rotation * GetTransform().GetPosition());
    // Scale the world, so that the edges of the target are at -1 and 1. Each column of the matrix has an x, a y and a z.
    const glm::mat3 scaledRotation(rotation[0] / halfTargetSize, rotation[1] / halfTargetSize, rotation[2] / halfTargetSize);
    return {scaledRotation, shift / halfTargetSize + viewCenter};
}

Rect Camera::GetWorldRect() const {
    const Vector2 half = {orthographicSize * GetAspect(), orthographicSize};
    return {Vector2(GetTransform().GetPosition()) - half, half * 2.0f};
}

Vector3 Camera::ViewportToWorld(Vector2 share) const {
    const Vector2 half = {orthographicSize * GetAspect(), orthographicSize};
    return GetTransform().GetPosition() + GetTransform().GetRotation() * Vector3((share * 2.0f - 1.0f) * half, 0);
}

Vector2 Camera::WorldToViewport(Vector3 world) const {
    return ((Vector2(GetView() * world) + 1.0f) * 0.5f - rect.min) / rect.size;
}

Vector3 Camera::ScreenToWorld(Vector2 screen) const {
    return ViewportToWorld((screen / Screen::GetSize() - rect.min) / rect.size);
}
Vector2 Camera::WorldToScreen(Vector3 world) const {
    return (rect.min + WorldToViewport(world) * rect.size) * Screen::GetSize();
}

}  // namespace Engine
