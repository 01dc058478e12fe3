#pragma once

#include <optional>
#include <string_view>

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Engine {

enum class Edge { Left, Right, Top, Bottom };

// The position, rotation, scale and rectangle of an object. In a user interface, anchors place the rectangle relative
// to the parent's rectangle. In the world, rectangles are usually empty, and the anchored position is the same as the
// local position.
class Transform final : public Component {
public:
    Vector3 GetLocalPosition() const;
    void SetLocalPosition(Vector3 position);
    Quaternion GetLocalRotation() const { return rotation; }
    void SetLocalRotation(Quaternion newRotation);
    Vector3 GetLocalEuler() const { return ToEuler(rotation); }   // degrees
    void SetLocalEuler(Vector3 degrees) { SetLocalRotation(FromEuler(degrees)); }
    Vector3 GetLocalScale() const { return scale; }
    void SetLocalScale(Vector3 newScale);

    Vector3 GetPosition() const { return GetToWorld().shift; }
    void SetPosition(Vector3 position);
    Quaternion GetRotation() const;
    void SetRotation(Quaternion newRotation);
    Vector3 GetEuler() const { return ToEuler(GetRotation()); }
    void SetEuler(Vector3 degrees) { SetRotation(FromEuler(degrees)); }
    Vector3 GetWorldScale() const;

    const Affine& GetToWorld() const;
    Vector3 TransformPoint(Vector3 local) const { return GetToWorld() * local; }
    Vector3 TransformVector(Vector3 local) const { return GetToWorld().linear * local; }
    Vector3 InverseTransformPoint(Vector3 world) const { return GetToWorld().Inverse() * world; }

    Transform* GetParent() const;
    void SetParent(Transform* parent, bool keepWorldPlace = true);
    int GetChildCount() const;
    Transform& GetChild(int index) const;
    Handle<Transform> Find(std::string_view path) const;
    bool IsChildOf(const Transform& other) const;                 // also true if both are the same transform
    int GetSiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling();

    // Anchors are positions in the parent's rectangle. The pivot is a position in the object's own rectangle. Both go
    // from (0, 0) at the lower left to (1, 1) at the upper right.
    Vector2 GetAnchorMin() const { return anchorMin; }
    Vector2 GetAnchorMax() const { return anchorMax; }
    void SetAnchors(Vector2 min, Vector2 max);
    Vector2 GetPivot() const { return pivot; }
    void SetPivot(Vector2 newPivot);
    Vector2 GetAnchoredPosition() const { return Vector2(position); }   // position of the pivot relative to the anchors
    void SetAnchoredPosition(Vector2 newPosition);
    void SetAnchoredPosition3D(Vector3 newPosition);
    Vector2 GetSizeDelta() const { return sizeDelta; }                  // size minus the distance between the anchors
    void SetSizeDelta(Vector2 delta);
    Vector2 GetOffsetMin() const { return Vector2(position) - sizeDelta * pivot; }
    Vector2 GetOffsetMax() const { return Vector2(position) + sizeDelta * (Vector2(1) - pivot); }
    void SetOffsets(Vector2 min, Vector2 max);
    void SetSize(Vector2 size);                                         // doesn't change the anchors
    void SetWidth(float width) { SetSize({width, GetSize().y}); }
    void SetHeight(float height) { SetSize({GetSize().x, height}); }
    void SetInsetFromParentEdge(Edge edge, float inset, float size);

    Vector2 GetSize() const;
    Rect GetRect() const { return {-GetSize() * pivot, GetSize()}; }    // in local units; the pivot is at (0, 0)

    int GetRevision() const { return revision; }   // changes whenever the object moves or its rectangle changes

    void Describe(Fields& fields) override;
    void OnFieldsChanged() override;

private:
    friend class SceneObject;

    Vector2 GetAnchorReference() const;   // the anchored position (0, 0) in the parent's local units
    void MarkMoved();
    void MarkResized();

    Vector3 position = {0, 0, 0};
    Quaternion rotation = Quaternion(1, 0, 0, 0);
    Vector3 scale = {1, 1, 1};
    Vector2 anchorMin = {0.5f, 0.5f}, anchorMax = {0.5f, 0.5f};
    Vector2 pivot = {0.5f, 0.5f};
    Vector2 sizeDelta = {0, 0};

    // Whether the cached values `toWorld` and `size` are outdated. If isMoved is true, it is also true for all children.
    // MarkMoved() depends on this.
    mutable bool isMoved = true, isResized = true;
    mutable Affine toWorld;
    mutable Vector2 size = {0, 0};
    int revision = 0;

    Vector3 euler = {0, 0, 0};   // the rotation as it is written in templates and animations
};

// An alias that is used in code for the user interface.
using RectTransform = Transform;

}  // namespace Engine
