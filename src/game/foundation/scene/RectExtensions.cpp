#include "game/foundation/scene/RectExtensions.h"

namespace Corvex::Extension {

using Engine::Rect;
using Engine::RectTransform;
using Engine::Vector2;

namespace {

// Returns the same area. The rectangle of a mirrored element has a negative size, so its first corner is the one with the higher
// coordinates.
Rect WithPositiveSize(const Rect& rect) { return {glm::min(rect.min, rect.GetMax()), glm::abs(rect.size)}; }

}  // namespace

Rect RectTransformExtensions::WorldRect(const RectTransform& rt) {
    const Rect local = rt.GetRect();
    const Vector2 size = local.size * Vector2(rt.GetWorldScale());
    return {Vector2(rt.TransformPoint({local.GetCenter(), 0})) - size * 0.5f, size};
}

// Returns true if two elements of the user interface cover each other on the screen. `allowInverse` also handles elements that are
// mirrored by a negative scale.
bool RectTransformExtensions::Overlaps(const RectTransform& a, const RectTransform& b, bool allowInverse) {
    Rect rectA = WorldRect(a), rectB = WorldRect(b);
    if (allowInverse) {
        rectA = WithPositiveSize(rectA);
        rectB = WithPositiveSize(rectB);
    }
    return glm::all(glm::lessThan(rectA.min, rectB.GetMax())) && glm::all(glm::lessThan(rectB.min, rectA.GetMax()));
}

void RectTransformExtensions::SetLeftAnchor(RectTransform& rt, float left) {
    rt.SetOffsets({left, rt.GetOffsetMin().y}, rt.GetOffsetMax());
}
void RectTransformExtensions::SetBottomAnchor(RectTransform& rt, float bottom) {
    rt.SetOffsets({rt.GetOffsetMin().x, bottom}, rt.GetOffsetMax());
}
void RectTransformExtensions::SetRightAnchor(RectTransform& rt, float right) {
    rt.SetOffsets(rt.GetOffsetMin(), {-right, rt.GetOffsetMax().y});
}
void RectTransformExtensions::SetTopAnchor(RectTransform& rt, float top) {
    rt.SetOffsets(rt.GetOffsetMin(), {rt.GetOffsetMax().x, -top});
}
void RectTransformExtensions::SetAnchors(RectTransform& rt, Engine::Vector4 anchors) {
    rt.SetOffsets({anchors.x, anchors.y}, {-anchors.z, -anchors.w});
}

}  // namespace Corvex::Extension
