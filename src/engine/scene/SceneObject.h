#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

namespace Engine {

class Scene;

// A node in the tree of a scene. It has a name and a list of components. The tree owns it, so it exists until Destroy()
// is called.
class SceneObject final : public Object {
public:
    static SceneObject& Create(std::string name, SceneObject* parent = nullptr);

    // Copies a template or any other object. The copy is added to the parent, or to the active scene if there is none.
    static SceneObject& Instantiate(const SceneObject& original, Transform* parent = nullptr, bool keepWorldPlace = false);
    static SceneObject& Instantiate(std::string_view templateName, Transform* parent = nullptr);
    template <class T>
    static T& Instantiate(const Handle<T>& original, Transform* parent = nullptr);

    void Destroy(double delay = 0);   // at the end of the frame, or after `delay` seconds
    void DestroyImmediately();

    const std::string& GetName() const { return name; }
    void SetName(std::string newName) { name = std::move(newName); }
    const std::string& GetTag() const { return tag; }
    void SetTag(std::string newTag) { tag = std::move(newTag); }
    std::string GetPath() const;      // for example "Popup/Panel/Quit"

    // The render layer decides which cameras show the object.
    int GetLayer() const { return layer; }
    void SetLayer(int newLayer) { layer = newLayer; }
    void SetLayerOfTree(int newLayer);

    bool IsActiveSelf() const { return isActiveSelf; }
    bool IsActive() const { return isActive; }   // true if the object and all its parents are active; always false for templates
    void SetActive(bool active);

    Transform& GetTransform() const { return *transform; }
    SceneObject* GetParent() const { return parent; }
    const std::vector<std::shared_ptr<SceneObject>>& GetChildren() const { return children; }
    Scene* GetScene() const { return scene; }
    void KeepAcrossScenes();          // moves the object's whole tree to World::GetLastingScene()
    // Finds an object by its relative path, such as "Panel/Quit" or "../Panel", even if it is inactive.
    Handle<SceneObject> Find(std::string_view path) const;

    template <class T> T& AddComponent();
    Component& AddComponent(std::shared_ptr<Component> component);
    void DestroyComponent(Component& component);

    // T is a component type, or an interface that is implemented by components.
    template <class T> Handle<T> GetComponent() const;
    // These functions also search the object itself.
    template <class T> Handle<T> GetComponentInChildren(bool withInactive = false) const;
    template <class T> Handle<T> GetComponentInParent() const;
    template <class T> std::vector<Handle<T>> GetComponentsInChildren(bool withInactive = false) const;
    const std::vector<std::shared_ptr<Component>>& GetComponents() const { return components; }

    // Calls a method of all components that list it in Describe(). Returns false if there is no such component.
    bool SendMessage(std::string_view method, std::string_view argument = {});

    template <class F> void ForEachInTree(const F& call);   // parents before children

private:
    friend class Component;
    friend class Scene;
    friend class TemplateCopier;
    friend class TemplateReader;
    friend class Templates;
    friend class Transform;
    friend class World;

    explicit SceneObject(std::string name);
    static std::shared_ptr<SceneObject> Make(std::string name);

    std::vector<std::shared_ptr<SceneObject>>& GetSiblings();
    void Attach(SceneObject* newParent, Scene* newScene);
    void SetScene(Scene* newScene);
    void NotifyChildrenChanged();
    void CreateAndActivateTree();
    void RefreshActive();
    void DestroyTree();

    std::string name;
    std::string tag;
    int layer = 0;
    bool isActiveSelf = true;
    bool isActive = false;
    bool isCreated = false;   // whether OnCreate was called; always false for templates

    Scene* scene = nullptr;
    SceneObject* parent = nullptr;
    Transform* transform = nullptr;
    std::vector<std::shared_ptr<SceneObject>> children;
    std::vector<std::shared_ptr<Component>> components;
};

template <class T>
T& SceneObject::Instantiate(const Handle<T>& original, Transform* parent) {
    return *Instantiate(original->GetObject(), parent).template GetComponent<T>();
}

template <class T>
T& SceneObject::AddComponent() {
    return static_cast<T&>(AddComponent(std::make_shared<T>()));
}

template <class T>
Handle<T> SceneObject::GetComponent() const {
    T* found = nullptr;
    for (auto& component : components) {
        const Component& each = *component;
        if (typeid(each) == typeid(T)) return dynamic_cast<T*>(component.get());   // the exact type has priority over derived types
        if (!found) found = dynamic_cast<T*>(component.get());
    }
    return found;
}

template <class T>
Handle<T> SceneObject::GetComponentInChildren(bool withInactive) const {
    if (!withInactive && !isActive) return nullptr;
    if (auto found = GetComponent<T>()) return found;
    for (auto& child : children) {
        if (auto found = child->GetComponentInChildren<T>(withInactive)) return found;
    }
    return nullptr;
}

template <class T>
Handle<T> SceneObject::GetComponentInParent() const {
    for (auto* at = this; at; at = at->parent) {
        if (auto found = at->GetComponent<T>()) return found;
    }
    return nullptr;
}

// Returns the components of this type in the object itself and in everything below it.
template <class T>
std::vector<Handle<T>> SceneObject::GetComponentsInChildren(bool withInactive) const {
    std::vector<Handle<T>> found;
    const auto collect = [&](const auto& self, const SceneObject& at) -> void {
        if (!withInactive && !at.isActive) return;
        for (auto& component : at.components) {
            if (auto* fitting = dynamic_cast<T*>(component.get())) found.emplace_back(fitting);
        }
        for (auto& child : at.children) self(self, *child);
    };
    collect(collect, *this);
    return found;
}

template <class F>
void SceneObject::ForEachInTree(const F& call) {
    call(*this);
    for (std::size_t i = 0; i < children.size(); ++i) children[i]->ForEachInTree(call);
}

template <class T>
Handle<T> Component::GetComponent() const { return object->GetComponent<T>(); }

template <class T>
Handle<T> Component::GetComponentInChildren(bool withInactive) const {
    return object->GetComponentInChildren<T>(withInactive);
}

template <class T>
Handle<T> Component::GetComponentInParent() const { return object->GetComponentInParent<T>(); }

template <class T>
std::vector<Handle<T>> Component::GetComponentsInChildren(bool withInactive) const {
    return object->GetComponentsInChildren<T>(withInactive);
}

}  // namespace Engine
