#pragma once

#include "engine/scene/Transform.h"
#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

// References to the rectangle of a UI element. Corvex::Extension has another class with this name, which changes
// rectangles directly.
class RectTransformExtensions {
public:
    static Ref<Vector2> ToOffsetMinRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToOffsetMaxRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToAnchorMinRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToAnchorMaxRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToAnchorRef(Handle<Engine::RectTransform> transform);   // the anchored position
    static Ref<Vector2> ToSizeDeltaRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToSizeRef(Handle<Engine::RectTransform> transform);

    // The distance between an edge of the element and the same edge of its parent. Setting it anchors the element to
    // that edge, and keeps the element's size.
    static Ref<float> ToEdgeInsetRef(Handle<Engine::RectTransform> transform, Engine::Edge edge);
    static Ref<Vector2> ToBottomLeftRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToTopLeftRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToTopRightRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToBottomRightRef(Handle<Engine::RectTransform> transform);
};

}  // namespace CommandLibrary
