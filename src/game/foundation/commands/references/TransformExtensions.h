#pragma once

#include "engine/scene/Transform.h"
#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

// If `isLocalSpace` is set, positions and rotations are relative to the parent. Scales are always relative to the parent.
class TransformExtensions {
    using Transform = Engine::Transform;

public:
    static Ref<Vector3> ToPositionRef(Handle<Transform> transform, bool isLocalSpace = false) {
        CheckArgumentNonNull(transform, "transform");
        return isLocalSpace ? Ref(transform, &Transform::GetLocalPosition, &Transform::SetLocalPosition)
                            : Ref(transform, &Transform::GetPosition, &Transform::SetPosition);
    }
    static Ref<float> ToPositionXRef(Handle<Transform> transform, bool isLocalSpace = false) {
        return PartOf(ToPositionRef(transform, isLocalSpace), &Vector3::x);
    }
    static Ref<float> ToPositionYRef(Handle<Transform> transform, bool isLocalSpace = false) {
        return PartOf(ToPositionRef(transform, isLocalSpace), &Vector3::y);
    }
    static Ref<float> ToPositionZRef(Handle<Transform> transform, bool isLocalSpace = false) {
        return PartOf(ToPositionRef(transform, isLocalSpace), &Vector3::z);
    }

    static Ref<Quaternion> ToRotationRef(Handle<Transform> transform, bool isLocalSpace = false) {
        CheckArgumentNonNull(transform, "transform");
        return isLocalSpace ? Ref(transform, &Transform::GetLocalRotation, &Transform::SetLocalRotation)
                            : Ref(transform, &Transform::GetRotation, &Transform::SetRotation);
    }

    static Ref<Vector3> ToScaleRef(Handle<Transform> transform) {
        return Ref(CheckArgumentNonNull(transform, "transform"), &Transform::GetLocalScale, &Transform::SetLocalScale);
    }
    static Ref<float> ToScaleXRef(Handle<Transform> transform) { return PartOf(ToScaleRef(transform), &Vector3::x); }
    static Ref<float> ToScaleYRef(Handle<Transform> transform) { return PartOf(ToScaleRef(transform), &Vector3::y); }
    static Ref<float> ToScaleZRef(Handle<Transform> transform) { return PartOf(ToScaleRef(transform), &Vector3::z); }
};

}  // namespace CommandLibrary
