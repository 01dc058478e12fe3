#include "engine/scene/Transform.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"

namespace Engine {

REGISTER_COMPONENT(Transform)

// Lists the fields that templates and animations can set. They have other names for some: those in quotes.
void Transform::Describe(Fields& fields) {
    LIST_FIELDS(fields, position);
    fields("rotation", euler);
    LIST_FIELDS(fields, scale);
    fields("size", sizeDelta);
    LIST_FIELDS(fields, pivot, anchorMin, anchorMax);
}

void Transform::OnFieldsChanged() {
    rotation = FromEuler(euler);
    MarkResized();
}

// An object can be attached to a place in its parent, for example to its upper edge. Its `position` is then relative to that place.
// Returns the place, in the parent's units.
Vector2 Transform::GetAnchorReference() const {
    const Transform* parent = GetParent();
    if (!parent) return {0, 0};
    // The anchors are the corners of an area, from 0 to 1 in the parent's rectangle. Often the area is only a point. The pivot is
    // the point of the object that is at `position`, from 0 to 1 in the object. So take the same point of the area.
    const Vector2 placeInParent = anchorMin + (anchorMax - anchorMin) * pivot;
    const Rect rect = parent->GetRect();
    return rect.min + rect.size * placeInParent;
}

Vector3 Transform::GetLocalPosition() const { return position + Vector3(GetAnchorReference(), 0); }
void Transform::SetLocalPosition(Vector3 local) { SetAnchoredPosition3D(local - Vector3(GetAnchorReference(), 0)); }

void Transform::SetLocalRotation(Quaternion newRotation) {
    rotation = newRotation;
    euler = ToEuler(rotation);
    MarkMoved();
}

void Transform::SetLocalScale(Vector3 newScale) {
    scale = newScale;
    MarkMoved();
}

void Transform::SetPosition(Vector3 world) {
    const Transform* parent = GetParent();
    SetLocalPosition(parent ? parent->InverseTransformPoint(world) : world);
}

Quaternion Transform::GetRotation() const {
    const Transform* parent = GetParent();
    return parent ? parent->GetRotation() * rotation : rotation;
}

void Transform::SetRotation(Quaternion newRotation) {
    const Transform* parent = GetParent();
    SetLocalRotation(parent ? glm::inverse(parent->GetRotation()) * newRotation : newRotation);
}

Vector3 Transform::GetWorldScale() const {
    const glm::mat3 unrotated = glm::mat3_cast(glm::inverse(GetRotation())) * GetToWorld().linear;
    return {unrotated[0][0], unrotated[1][1], unrotated[2][2]};
}

// Returns the transformation from the object's units to the world. It is cached until the object or a parent moves.
const Affine& Transform::GetToWorld() const {
    if (!isMoved) return toWorld;
    const Transform* parent = GetParent();
    const bool isRotated = rotation != Quaternion(1, 0, 0, 0);
    glm::mat3 linear = isRotated ? glm::mat3_cast(rotation) : glm::mat3(1);
    for (int i = 0; i < 3; ++i) linear[i] *= scale[i];
    const Affine local{linear, GetLocalPosition()};
    toWorld = parent ? parent->GetToWorld() * local : local;
    isMoved = false;
    return toWorld;
}

Transform* Transform::GetParent() const {
    const SceneObject* parent = GetObject().GetParent();
    return parent ? &parent->GetTransform() : nullptr;
}

// Puts the object into another one (its parent), or directly into its scene if `parent` is null. With `keepWorldPlace`, it stays
// where it is on the screen. Without it, the object has the same place in the new parent as in the old one.
void Transform::SetParent(Transform* parent, bool keepWorldPlace) {
    if (parent == GetParent()) return;
    if (parent && parent->IsChildOf(*this)) {
        Log::Warning("{} can't become a child of its own child", GetObject().GetPath());
        return;
    }
    const Vector3 oldPosition = GetPosition(), oldScale = GetWorldScale();
    const Quaternion oldRotation = GetRotation();
    GetObject().Attach(parent ? &parent->GetObject() : nullptr, GetObject().GetScene());
    if (!keepWorldPlace) return;

    // The new parent may be larger or smaller on the screen than the old one. So change the scale in the other direction.
    const Vector3 parentScale = parent ? parent->GetWorldScale() : Vector3(1);
    for (int axis = 0; axis < 3; ++axis) {
        if (parentScale[axis] != 0) scale[axis] = oldScale[axis] / parentScale[axis];
    }
    SetRotation(oldRotation);
    SetPosition(oldPosition);
}

int Transform::GetChildCount() const { return static_cast<int>(GetObject().GetChildren().size()); }
Transform& Transform::GetChild(int index) const { return GetObject().GetChildren().at(index)->GetTransform(); }

Handle<Transform> Transform::Find(std::string_view path) const {
    const auto found = GetObject().Find(path);
    return found ? &found->GetTransform() : nullptr;
}

// Returns whether the object is anywhere below `other`. Also returns true if both are the same.
bool Transform::IsChildOf(const Transform& other) const {
    for (const Transform* at = this; at; at = at->GetParent()) {
        if (at == &other) return true;
    }
    return false;
}

int Transform::GetSiblingIndex() const {
    const auto& siblings = GetObject().GetSiblings();
    const auto found = std::ranges::find(siblings, &GetObject(), [](auto& each) { return each.get(); });
    return static_cast<int>(found - siblings.begin());
}

// The siblings of an object are all objects with the same parent. The last ones are drawn in front of the others. Moves the object
// to another place in this order.
void Transform::SetSiblingIndex(int index) {
    auto& siblings = GetObject().GetSiblings();
    const int from = GetSiblingIndex(), last = static_cast<int>(siblings.size()) - 1;
    const bool isInList = from <= last;   // false if the object has neither a parent nor a scene
    const int to = std::clamp(index, 0, std::max(last, 0));
    if (!isInList || from == to) return;
    const auto begin = siblings.begin();
    if (from < to) {   // the objects between both places move by one, to fill the gap
        std::rotate(begin + from, begin + from + 1, begin + to + 1);
    } else {
        std::rotate(begin + to, begin + from, begin + from + 1);
    }
    ++World::Get().treeRevision;   // other code notices from this number that the objects must be drawn in another order
}

void Transform::SetAsLastSibling() { SetSiblingIndex(std::numeric_limits<int>::max()); }

void Transform::SetAnchors(Vector2 min, Vector2 max) {
    anchorMin = min;
    anchorMax = max;
    MarkResized();
}

void Transform::SetPivot(Vector2 newPivot) {
    pivot = newPivot;
    MarkResized();
}

void Transform::SetAnchoredPosition(Vector2 newPosition) { SetAnchoredPosition3D({newPosition, position.z}); }

void Transform::SetAnchoredPosition3D(Vector3 newPosition) {
    if (position == newPosition) return;
    position = newPosition;
    MarkMoved();
}

void Transform::SetSizeDelta(Vector2 delta) {
    if (sizeDelta == delta) return;
    sizeDelta = delta;
    MarkResized();
}

void Transform::SetOffsets(Vector2 min, Vector2 max) {
    sizeDelta = max - min;
    position = {min + sizeDelta * pivot, position.z};
    MarkResized();
}

// Changes sizeDelta by the difference to the old size, to avoid rounding errors. If the size stays the same, sizeDelta
// doesn't change.
void Transform::SetSize(Vector2 newSize) { SetSizeDelta(sizeDelta + (newSize - GetSize())); }

// Attaches the object to an edge of its parent, with a distance of `inset`. `newSize` is its width if that is the left or right
// edge, and its height otherwise.
void Transform::SetInsetFromParentEdge(Edge edge, float inset, float newSize) {
    const int axis = edge == Edge::Left || edge == Edge::Right ? 0 : 1;
    const bool isRightOrTop = edge == Edge::Right || edge == Edge::Top;
    anchorMin[axis] = anchorMax[axis] = isRightOrTop ? 1 : 0;
    sizeDelta[axis] = newSize;
    position[axis] = isRightOrTop ? -inset - newSize * (1 - pivot[axis]) : inset + newSize * pivot[axis];
    MarkResized();
}

// Returns the size of the object's rectangle. If it has two different anchors, it grows with the parent. The size is cached.
Vector2 Transform::GetSize() const {
    if (isResized) {
        const Transform* parent = anchorMin == anchorMax ? nullptr : GetParent();
        size = parent ? parent->GetSize() * (anchorMax - anchorMin) + sizeDelta : sizeDelta;
        isResized = false;
    }
    return size;
}

// Called when the position, rotation or scale of an object has changed. Its place on the screen is only calculated when it is
// needed. So this function marks the object and everything inside it, so that their places are calculated again.
void Transform::MarkMoved() {
    ++revision;            // other code notices from this number that the object has moved
    if (isMoved) return;   // nobody has needed the place since the last movement, so everything is still marked
    isMoved = true;
    for (auto& child : GetObject().GetChildren()) child->GetTransform().MarkMoved();
}

// Called when the rectangle has changed. This can also change the rectangles of all children.
void Transform::MarkResized() {
    ++revision;
    isMoved = isResized = true;
    for (auto& child : GetObject().GetChildren()) child->GetTransform().MarkResized();
}

}  // namespace Engine
