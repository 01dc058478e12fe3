#pragma once

#include <optional>
#include <string_view>

#include "engine/core/Math.h"
#include "engine/scene/Component.h"

namespace Engine {

enum class Edge { Left, Right, Top, Bottom };

// An object's place, and its rectangle. There is one kind for interface and world alike: a rectangle lies in that of its
// parent by anchors; a sprite's is empty, so that its anchored position is simply its local one.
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
    bool IsChildOf(const Transform& other) const;                 // itself included
    int GetSiblingIndex() const;
    void SetSiblingIndex(int index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling();

    // The rectangle. Anchors are shares of the parent's, from its lower left; the pivot a share of this one.
    Vector2 GetAnchorMin() const { return anchorMin; }
    Vector2 GetAnchorMax() const { return anchorMax; }
    void SetAnchors(Vector2 min, Vector2 max);
    Vector2 GetPivot() const { return pivot; }
    void SetPivot(Vector2 newPivot);
    Vector2 GetAnchoredPosition() const { return Vector2(position); }   // of the pivot, from the anchors
    void SetAnchoredPosition(Vector2 newPosition);
    void SetAnchoredPosition3D(Vector3 newPosition);
    Vector2 GetSizeDelta() const { return sizeDelta; }                  // the size beyond that of the anchors
    void SetSizeDelta(Vector2 delta);
    Vector2 GetOffsetMin() const { return Vector2(position) - sizeDelta * pivot; }
    Vector2 GetOffsetMax() const { return Vector2(position) + sizeDelta * (Vector2(1) - pivot); }
    void SetOffsets(Vector2 min, Vector2 max);
    void SetSize(Vector2 size);                                         // keeps the anchors
    void SetWidth(float width) { SetSize({width, GetSize().y}); }
    void SetHeight(float height) { SetSize({GetSize().x, height}); }
    void SetInsetFromParentEdge(Edge edge, float inset, float size);

    Vector2 GetSize() const;
    Rect GetRect() const { return {-GetSize() * pivot, GetSize()}; }    // in local units, around the pivot

    int GetRevision() const { return revision; }   // changes with the place or rectangle in the world

    void Describe(Fields& fields) override;
    void OnFieldsChanged() override;

private:
    friend class SceneObject;

    Vector2 GetAnchorReference() const;   // where the anchored position counts from, in the parent's local units
    void MarkMoved();
    void MarkResized();

    Vector3 position = {0, 0, 0};
    Quaternion rotation = Quaternion(1, 0, 0, 0);
    Vector3 scale = {1, 1, 1};
    Vector2 anchorMin = {0.5f, 0.5f}, anchorMax = {0.5f, 0.5f};
    Vector2 pivot = {0.5f, 0.5f};
    Vector2 sizeDelta = {0, 0};

    // A clean one has clean parents, so marking stops where it meets a mark.
    mutable bool isMoved = true, isResized = true;
    mutable Affine toWorld;
    mutable Vector2 size = {0, 0};
    int revision = 0;

    Vector3 euler = {0, 0, 0};   // the rotation's authored form, which loading and animating change
};

// Interface code speaks of rectangles.
using RectTransform = Transform;

}  // namespace Engine
