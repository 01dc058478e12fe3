#pragma once

#include <string>

#include "engine/scene/SceneObject.h"

namespace Corvex::Extension {

// Changes single coordinates of a transform. The new value can be a number or a vector: SetX(t, v) only uses the x of `v`.
class TransformExtension {
    using Transform = Engine::Transform;
    using Vector2 = Engine::Vector2;
    using Vector3 = Engine::Vector3;

    struct Coordinates : Vector3 {
        Coordinates(float coordinate) : Vector3(coordinate) {}
        Coordinates(Vector3 coordinates) : Vector3(coordinates) {}
    };

public:
    static void SetX(Transform& t, Coordinates to) { t.SetPosition(Replace<0>(t.GetPosition(), to)); }
    static void SetY(Transform& t, Coordinates to) { t.SetPosition(Replace<1>(t.GetPosition(), to)); }
    static void SetZ(Transform& t, Coordinates to) { t.SetPosition(Replace<2>(t.GetPosition(), to)); }
    static void SetXY(Transform& t, Vector3 to) { t.SetPosition(Replace<0, 1>(t.GetPosition(), to)); }
    static void SetXZ(Transform& t, Vector3 to) { t.SetPosition(Replace<0, 2>(t.GetPosition(), to)); }
    static void SetYZ(Transform& t, Vector3 to) { t.SetPosition(Replace<1, 2>(t.GetPosition(), to)); }
    static void SetXY(Transform& t, float x, float y) { SetXY(t, {x, y, 0}); }
    static void SetXZ(Transform& t, float x, float z) { SetXZ(t, {x, 0, z}); }
    static void SetYZ(Transform& t, float y, float z) { SetYZ(t, {0, y, z}); }
    static void AddX(Transform& t, Coordinates by) { SetX(t, t.GetPosition() + by); }
    static void AddY(Transform& t, Coordinates by) { SetY(t, t.GetPosition() + by); }
    static void AddZ(Transform& t, Coordinates by) { SetZ(t, t.GetPosition() + by); }

    static void SetLocalX(Transform& t, Coordinates to) { t.SetLocalPosition(Replace<0>(t.GetLocalPosition(), to)); }
    static void SetLocalY(Transform& t, Coordinates to) { t.SetLocalPosition(Replace<1>(t.GetLocalPosition(), to)); }
    static void SetLocalZ(Transform& t, Coordinates to) { t.SetLocalPosition(Replace<2>(t.GetLocalPosition(), to)); }
    static void SetLocalXY(Transform& t, Vector3 to) { t.SetLocalPosition(Replace<0, 1>(t.GetLocalPosition(), to)); }
    static void SetLocalXZ(Transform& t, Vector3 to) { t.SetLocalPosition(Replace<0, 2>(t.GetLocalPosition(), to)); }
    static void SetLocalYZ(Transform& t, Vector3 to) { t.SetLocalPosition(Replace<1, 2>(t.GetLocalPosition(), to)); }
    static void SetLocalXY(Transform& t, float x, float y) { SetLocalXY(t, {x, y, 0}); }
    static void SetLocalXZ(Transform& t, float x, float z) { SetLocalXZ(t, {x, 0, z}); }
    static void SetLocalYZ(Transform& t, float y, float z) { SetLocalYZ(t, {0, y, z}); }
    static void AddLocalX(Transform& t, Coordinates by) { SetLocalX(t, t.GetLocalPosition() + by); }
    static void AddLocalY(Transform& t, Coordinates by) { SetLocalY(t, t.GetLocalPosition() + by); }
    static void AddLocalZ(Transform& t, Coordinates by) { SetLocalZ(t, t.GetLocalPosition() + by); }

    static void SetEulerX(Transform& t, float degrees) { t.SetEuler(Replace<0>(t.GetEuler(), Vector3(degrees))); }
    static void SetEulerY(Transform& t, float degrees) { t.SetEuler(Replace<1>(t.GetEuler(), Vector3(degrees))); }
    static void SetEulerZ(Transform& t, float degrees) { t.SetEuler(Replace<2>(t.GetEuler(), Vector3(degrees))); }
    static void SetLocalEulerX(Transform& t, float degrees) {
        t.SetLocalEuler(Replace<0>(t.GetLocalEuler(), Vector3(degrees)));
    }
    static void SetLocalEulerY(Transform& t, float degrees) {
        t.SetLocalEuler(Replace<1>(t.GetLocalEuler(), Vector3(degrees)));
    }
    static void SetLocalEulerZ(Transform& t, float degrees) {
        t.SetLocalEuler(Replace<2>(t.GetLocalEuler(), Vector3(degrees)));
    }
    static void SetLocalScaleX(Transform& t, Coordinates to) { t.SetLocalScale(Replace<0>(t.GetLocalScale(), to)); }
    static void SetLocalScaleY(Transform& t, Coordinates to) { t.SetLocalScale(Replace<1>(t.GetLocalScale(), to)); }
    static void SetLocalScaleZ(Transform& t, Coordinates to) { t.SetLocalScale(Replace<2>(t.GetLocalScale(), to)); }

    static void SetAnchorX(Transform& t, float x) { t.SetAnchoredPosition({x, t.GetAnchoredPosition().y}); }
    static void SetAnchorY(Transform& t, float y) { t.SetAnchoredPosition({t.GetAnchoredPosition().x, y}); }
    static void SetAnchorZ(Transform& t, float z) { t.SetAnchoredPosition3D({t.GetAnchoredPosition(), z}); }
    static void SetSizeDeltaX(Transform& t, float x) { t.SetSizeDelta({x, t.GetSizeDelta().y}); }
    static void SetSizeDeltaY(Transform& t, float y) { t.SetSizeDelta({t.GetSizeDelta().x, y}); }
    static float GetSizeDeltaX(const Transform& t) { return t.GetSizeDelta().x; }
    static float GetSizeDeltaY(const Transform& t) { return t.GetSizeDelta().y; }

    static void Reset(Transform& t) {
        t.SetLocalPosition({0, 0, 0});
        t.SetLocalRotation({1, 0, 0, 0});
        t.SetLocalScale({1, 1, 1});
    }
    static std::string GetScenePath(const Transform& t) { return t.GetObject().GetPath(); }   // for example "A/B/C"

private:
    template <int... axes>
    static Vector3 Replace(Vector3 old, const Vector3& by) {
        ((old[axes] = by[axes]), ...);
        return old;
    }
};

}  // namespace Corvex::Extension
