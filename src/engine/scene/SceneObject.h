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

// A named node of the tree that carries components. The tree owns it: it lives until it is destroyed.
class SceneObject final : public Object {
public:
    static SceneObject& Create(std::string name, SceneObject* parent = nullptr);

    // A copy of a template or of any live object, below the parent or in the active scene.
    static SceneObject& Instantiate(const SceneObject& original, Transform* parent = nullptr, bool keepWorldPlace = false);
    static SceneObject& Instantiate(std::string_view templateName, Transform* parent = nullptr);
    template <class T>
    static T& Instantiate(const Handle<T>& original, Transform* parent = nullptr);

    void Destroy(double delay = 0);   // at the end of the frame, or later
    void DestroyImmediately();

    const std::string& GetName() const { return name; }
    void SetName(std::string newName) { name = std::move(newName); }
    const std::string& GetTag() const { return tag; }
    void SetTag(std::string newTag) { tag = std::move(newTag); }
    std::string GetPath() const;      // "Popup/Panel/Quit"

    // The render layer, which cameras choose by.
    int GetLayer() const { return layer; }
    void SetLayer(int newLayer) { layer = newLayer; }
    void SetLayerOfTree(int newLayer);

    bool IsActiveSelf() const { return isActiveSelf; }
    bool IsActive() const { return isActive; }   // with all its parents, in a scene
    void SetActive(bool active);

    Transform& GetTransform() const { return *transform; }
    SceneObject* GetParent() const { return parent; }
    const std::vector<std::shared_ptr<SceneObject>>& GetChildren() const { return children; }
    Scene* GetScene() const { return scene; }
    void KeepAcrossScenes();          // moves its whole tree out of its scene
    Handle<SceneObject> Find(std::string_view path) const;   // "Panel/Quit", "..", "." below this object; inactive ones too

    template <class T> T& AddComponent();
    Component& AddComponent(std::shared_ptr<Component> component);
    void DestroyComponent(Component& component);

    // T is a component type, or an interface that components implement.
    template <class T> Handle<T> GetComponent() const;
    template <class T> Handle<T> GetComponentInChildren(bool withInactive = false) const;
    template <class T> Handle<T> GetComponentInParent() const;
    template <class T> std::vector<Handle<T>> GetComponentsInChildren(bool withInactive = false) const;
    const std::vector<std::shared_ptr<Component>>& GetComponents() const { return components; }

    // Calls the method of that name of every component that describes one; false if none does.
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
    void TellChildrenChanged();
    void CreateTree();
    void RefreshActive();
    void DestroyTree();

    std::string name;
    std::string tag;
    int layer = 0;
    bool isActiveSelf = true;
    bool isActive = false;
    bool isCreated = false;   // templates never are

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
        if (typeid(each) == typeid(T)) return dynamic_cast<T*>(component.get());   // before types derived from it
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
