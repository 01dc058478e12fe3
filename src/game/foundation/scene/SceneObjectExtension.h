#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"

namespace Corvex::Extension {

// Finds, adds and removes scene objects.
class SceneObjectExtension {
    using SceneObject = Engine::SceneObject;

public:
    static void SetActiveState(SceneObject& object, bool condition) { object.SetActive(condition); }

    // Returns a copy of the list, so you can add and remove children while you iterate over it.
    static std::vector<Engine::Handle<SceneObject>> GetChildren(const SceneObject& parent);

    // GetChild() searches depth-first if `recursive` is set, otherwise only direct children. GetParent() searches all
    // ancestors. Both return null if no object has that name.
    static Engine::Handle<SceneObject> GetChild(const SceneObject& inside, std::string_view wanted,
                                                bool recursive = false);
    static Engine::Handle<SceneObject> GetParent(const SceneObject& child, std::string_view wanted);

    static SceneObject& AddChild(SceneObject& parent, std::string name);
    static SceneObject& GetOrAddChild(SceneObject& parent, const std::string& name, bool recursive = false);
    static SceneObject& CreateOrClearChild(SceneObject& parent, const std::string& objectName);
    static SceneObject& AddParent(SceneObject& child, std::string name);   // the new parent is at the root of the scene
    static void DestroyChildren(SceneObject& object);                      // happens at the end of the frame

    template <class T>
    static T& GetOrAddComponent(SceneObject& object) {
        const auto found = object.GetComponent<T>();
        return found ? *found : object.AddComponent<T>();
    }
};

class EngineObjectExtension {
public:
    // Removes the object from its parent immediately, and destroys it at the end of the frame. Does nothing if `object` is null.
    static void Destroy(Engine::Handle<Engine::SceneObject> object);
    static void Destroy(Engine::Handle<Engine::Component> component);
};

}  // namespace Corvex::Extension
