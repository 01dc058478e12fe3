#pragma once

#include "engine/scene/Transform.h"
#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

// References to the rectangle of an interface element. The game's own class of this name edits rectangles directly.
class RectTransformExtensions {
public:
    static Ref<Vector2> ToOffsetMinRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToOffsetMaxRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToAnchorMinRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToAnchorMaxRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToAnchorRef(Handle<Engine::RectTransform> transform);   // the anchored position
    static Ref<Vector2> ToSizeDeltaRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToSizeRef(Handle<Engine::RectTransform> transform);

    // How far an edge lies within that of the parent. Writing it anchors the element there and keeps its size.
    static Ref<float> ToEdgeInsetRef(Handle<Engine::RectTransform> transform, Engine::Edge edge);
    static Ref<Vector2> ToBottomLeftRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToTopLeftRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToTopRightRef(Handle<Engine::RectTransform> transform);
    static Ref<Vector2> ToBottomRightRef(Handle<Engine::RectTransform> transform);
};

}  // namespace CommandLibrary
