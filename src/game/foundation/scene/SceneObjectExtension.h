#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace Corvex::Extension {

// Finding, adding and removing objects of the tree by name.
class SceneObjectExtension {
    using SceneObject = Engine::SceneObject;

public:
    static void SetActiveState(SceneObject& object, bool condition) { object.SetActive(condition); }

    // Those that are there now: the list doesn't change with the tree.
    static std::vector<Engine::Handle<SceneObject>> GetChildren(const SceneObject& parent);

    // The first of that name; a child's own children come before the next child. The parent may be at any height.
    static Engine::Handle<SceneObject> GetChild(const SceneObject& inside, std::string_view wanted,
                                                bool recursive = false);
    static Engine::Handle<SceneObject> GetParent(const SceneObject& child, std::string_view wanted);

    static SceneObject& AddChild(SceneObject& parent, std::string name);
    static SceneObject& GetOrAddChild(SceneObject& parent, const std::string& name, bool recursive = false);
    static SceneObject& CreateOrClearChild(SceneObject& parent, const std::string& objectName);
    static SceneObject& AddParent(SceneObject& child, std::string name);   // at the root of the scene
    static void DestroyChildren(SceneObject& object);                      // at the end of the frame

    template <class T>
    static T& GetOrAddComponent(SceneObject& object) {
        const auto found = object.GetComponent<T>();
        return found ? *found : object.AddComponent<T>();
    }
};

class EngineObjectExtension {
public:
    // The parent loses it at once, though it is destroyed at the end of the frame. None is fine.
    static void Destroy(Engine::Handle<Engine::SceneObject> object);
    static void Destroy(Engine::Handle<Engine::Component> component);
};

}  // namespace Corvex::Extension
