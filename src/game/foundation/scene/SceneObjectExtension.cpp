#include "game/foundation/scene/SceneObjectExtension.h"

#include "game/foundation/scene/TransformExtension.h"

namespace Corvex::Extension {

using Engine::Handle;
using Engine::SceneObject;

std::vector<Handle<SceneObject>> SceneObjectExtension::GetChildren(const SceneObject& parent) {
    std::vector<Handle<SceneObject>> children;
    for (auto& child : parent.GetChildren()) children.emplace_back(*child);
    return children;
}

// Finds a child by its name. If `recursive` is true, also searches the children of each child. Returns null if there is none.
Handle<SceneObject> SceneObjectExtension::GetChild(const SceneObject& inside, std::string_view wanted, bool recursive) {
    for (auto& child : inside.GetChildren()) {
        if (child->GetName() == wanted) return *child;
        if (!recursive) continue;
        if (const auto found = GetChild(*child, wanted, /*recursive=*/true)) return found;
    }
    return nullptr;
}

Handle<SceneObject> SceneObjectExtension::GetParent(const SceneObject& child, std::string_view wanted) {
    SceneObject* ancestor = child.GetParent();
    while (ancestor && ancestor->GetName() != wanted) ancestor = ancestor->GetParent();
    return ancestor;
}

SceneObject& SceneObjectExtension::AddChild(SceneObject& parent, std::string name) {
    return SceneObject::Create(std::move(name), &parent);
}

SceneObject& SceneObjectExtension::GetOrAddChild(SceneObject& parent, const std::string& name, bool recursive) {
    const auto found = GetChild(parent, name, recursive);
    return found ? *found : AddChild(parent, name);
}

// Replaces the children with this name with a new, empty one.
SceneObject& SceneObjectExtension::CreateOrClearChild(SceneObject& parent, const std::string& objectName) {
    for (const auto& child : GetChildren(parent)) {
        if (child->GetName() == objectName) EngineObjectExtension::Destroy(child);
    }
    return AddChild(parent, objectName);
}

// Creates an object at the root of the scene, and puts `child` into it. The child leaves its old parent and place.
SceneObject& SceneObjectExtension::AddParent(SceneObject& child, std::string name) {
    SceneObject& parent = SceneObject::Create(std::move(name));
    child.GetTransform().SetParent(&parent.GetTransform());
    TransformExtension::Reset(child.GetTransform());
    return parent;
}

void SceneObjectExtension::DestroyChildren(SceneObject& object) {
    for (const auto& child : GetChildren(object)) child->Destroy();
}

void EngineObjectExtension::Destroy(Handle<SceneObject> object) {
    if (!object) return;
    object->GetTransform().SetParent(nullptr);   // keeps the world position, so the object doesn't jump in its last frame
    object->Destroy();
}

void EngineObjectExtension::Destroy(Handle<Engine::Component> component) {
    if (component) component->GetObject().DestroyComponent(*component);
}

}  // namespace Corvex::Extension
