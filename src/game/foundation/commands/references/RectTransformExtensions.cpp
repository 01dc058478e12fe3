#include "game/foundation/commands/references/RectTransformExtensions.h"

namespace CommandLibrary {
namespace {

using Engine::Edge;
using Engine::RectTransform;

// Refers to the distances between a corner of the element and the same corner of its parent.
Ref<Vector2> ToCornerRef(Handle<RectTransform> transform, Edge horizontal, Edge vertical) {
    const Ref<float> x = RectTransformExtensions::ToEdgeInsetRef(transform, horizontal);
    const Ref<float> y = RectTransformExtensions::ToEdgeInsetRef(transform, vertical);
    return {[=] { return Vector2(x.GetValue(), y.GetValue()); },
            [=](Vector2 insets) {
                x.SetValue(insets.x);
                y.SetValue(insets.y);
            }};
}

}  // namespace

Ref<Vector2> RectTransformExtensions::ToOffsetMinRef(Handle<RectTransform> transform) {
    CheckArgumentNonNull(transform, "transform");
    return {[=] { return transform->GetOffsetMin(); },
            [=](Vector2 offset) { transform->SetOffsets(offset, transform->GetOffsetMax()); }};
}
Ref<Vector2> RectTransformExtensions::ToOffsetMaxRef(Handle<RectTransform> transform) {
    CheckArgumentNonNull(transform, "transform");
    return {[=] { return transform->GetOffsetMax(); },
            [=](Vector2 offset) { transform->SetOffsets(transform->GetOffsetMin(), offset); }};
}
Ref<Vector2> RectTransformExtensions::ToAnchorMinRef(Handle<RectTransform> transform) {
    CheckArgumentNonNull(transform, "transform");
    return {[=] { return transform->GetAnchorMin(); },
            [=](Vector2 anchor) { transform->SetAnchors(anchor, transform->GetAnchorMax()); }};
}
Ref<Vector2> RectTransformExtensions::ToAnchorMaxRef(Handle<RectTransform> transform) {
    CheckArgumentNonNull(transform, "transform");
    return {[=] { return transform->GetAnchorMax(); },
            [=](Vector2 anchor) { transform->SetAnchors(transform->GetAnchorMin(), anchor); }};
}
Ref<Vector2> RectTransformExtensions::ToAnchorRef(Handle<RectTransform> transform) {
    return Ref(CheckArgumentNonNull(transform, "transform"), &RectTransform::GetAnchoredPosition,
               &RectTransform::SetAnchoredPosition);
}
Ref<Vector2> RectTransformExtensions::ToSizeDeltaRef(Handle<RectTransform> transform) {
    return Ref(CheckArgumentNonNull(transform, "transform"), &RectTransform::GetSizeDelta,
               &RectTransform::SetSizeDelta);
}
Ref<Vector2> RectTransformExtensions::ToSizeRef(Handle<RectTransform> transform) {
    return Ref(CheckArgumentNonNull(transform, "transform"), &RectTransform::GetSize, &RectTransform::SetSize);
}

// Refers to the distance between an edge of the element and the same edge of its parent. Changing the distance anchors the element
// to that edge, and keeps the element's size. Before that, the distance is only right if the element is already anchored there,
// because offsets are measured from the anchors.
Ref<float> RectTransformExtensions::ToEdgeInsetRef(Handle<RectTransform> transform, Edge edge) {
    CheckArgumentNonNull(transform, "transform");
    const int axis = edge == Edge::Left || edge == Edge::Right ? 0 : 1;
    const bool isUpperBound = edge == Edge::Right || edge == Edge::Top;
    return {[=] { return isUpperBound ? -transform->GetOffsetMax()[axis] : transform->GetOffsetMin()[axis]; },
            [=](float inset) { transform->SetInsetFromParentEdge(edge, inset, transform->GetSize()[axis]); }};
}
Ref<Vector2> RectTransformExtensions::ToBottomLeftRef(Handle<RectTransform> transform) {
    return ToCornerRef(transform, Edge::Left, Edge::Bottom);
}
Ref<Vector2> RectTransformExtensions::ToTopLeftRef(Handle<RectTransform> transform) {
    return ToCornerRef(transform, Edge::Left, Edge::Top);
}
Ref<Vector2> RectTransformExtensions::ToTopRightRef(Handle<RectTransform> transform) {
    return ToCornerRef(transform, Edge::Right, Edge::Top);
}
Ref<Vector2> RectTransformExtensions::ToBottomRightRef(Handle<RectTransform> transform) {
    return ToCornerRef(transform, Edge::Right, Edge::Bottom);
}

}  // namespace CommandLibrary
