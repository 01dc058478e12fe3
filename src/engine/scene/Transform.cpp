#include "engine/scene/Transform.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/World.h"

namespace Engine {

REGISTER_COMPONENT(Transform)

// Lists the fields that templates and animations can set. AUTHORED() gives them the names of their variables.
void Transform::Describe(Fields& fields) {
    AUTHORED(fields, position);
    fields("rotation", euler);
    AUTHORED(fields, scale);
    fields("size", sizeDelta);
    AUTHORED(fields, pivot, anchorMin, anchorMax);
}

void Transform::OnFieldsChanged() {
    rotation = FromEuler(euler);
    MarkResized();
}

// Returns the point to which the object's `position` is relative, in the parent's units. It lies between the two anchors, which are
// positions in the parent's rectangle. The pivot tells where: if it is in the middle of the object, the point is in the middle
// between the anchors.
Vector2 Transform::GetAnchorReference() const {
    const Transform* parent = GetParent();
    if (!parent) return {0, 0};
    const Rect rect = parent->GetRect();
    return rect.min + rect.size * (anchorMin + (anchorMax - anchorMin) * pivot);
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

// Moves the object to another parent, or to the root of its scene if `parent` is null. If keepWorldPlace is true, the object stays
// where it is on the screen, with the same size and rotation. Otherwise it keeps its place relative to the parent.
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

    const Vector3 parentScale = parent ? parent->GetWorldScale() : Vector3(1);
    for (int i = 0; i < 3; ++i) {
        if (parentScale[i] != 0) scale[i] = oldScale[i] / parentScale[i];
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

// Moves the object to another position among the children of its parent. Later children are drawn in front of earlier ones.
void Transform::SetSiblingIndex(int index) {
    auto& siblings = GetObject().GetSiblings();
    const int from = GetSiblingIndex(), last = static_cast<int>(siblings.size()) - 1;
    const int to = std::clamp(index, 0, std::max(last, 0));
    if (from > last || from == to) return;   // `from` is beyond `last` if the object has neither a parent nor a scene
    if (from < to) {
        std::rotate(siblings.begin() + from, siblings.begin() + from + 1, siblings.begin() + to + 1);
    } else {
        std::rotate(siblings.begin() + to, siblings.begin() + from, siblings.begin() + from + 1);
    }
    ++World::Get().treeRevision;   // tells DisplayList to list the visible graphics again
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

// Called when the position, rotation or scale has changed. Makes the cached transformations of the object and its children
// outdated.
void Transform::MarkMoved() {
    ++revision;            // lets others notice that this object has moved, see GetRevision()
    if (isMoved) return;   // the children were already marked, and nobody has asked for their new positions since then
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
