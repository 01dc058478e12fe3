#include "engine/scene/SceneObject.h"

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/scene/Fields.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"

namespace Engine {

SceneObject::SceneObject(std::string name) : name(std::move(name)) {}

// Makes an object that only has a Transform, and isn't part of a scene yet. Create() also adds it to the game.
std::shared_ptr<SceneObject> SceneObject::Make(std::string name) {
    std::shared_ptr<SceneObject> object(new SceneObject(std::move(name)));
    auto transform = std::make_shared<Transform>();
    transform->object = object.get();
    object->transform = transform.get();
    object->components.push_back(std::move(transform));
    return object;
}

// Adds a new object to the game. Without a parent, it belongs to the active scene.
SceneObject& SceneObject::Create(std::string name, SceneObject* parent) {
    auto object = Make(std::move(name));
    object->Attach(parent, parent ? parent->scene : &World::Get().GetActiveScene());
    object->CreateAndActivateTree();
    return *object;
}

// `keepWorldPlace` puts the copy where the original is on the screen, even if their parents are in different places. Its rotation
// and scale stay relative to the new parent.
SceneObject& SceneObject::Instantiate(const SceneObject& original, Transform* parent, bool keepWorldPlace) {
    const auto copy = Templates::Copy(original);
    SceneObject* above = parent ? &parent->GetObject() : nullptr;
    copy->Attach(above, above ? above->scene : &World::Get().GetActiveScene());
    if (above && copy->layer == 0) {   // objects without a render layer get the parent's, so that the same camera shows them
        copy->ForEachInTree([above](SceneObject& each) { each.layer = each.layer == 0 ? above->layer : each.layer; });
    }
    if (keepWorldPlace) copy->GetTransform().SetPosition(original.GetTransform().GetPosition());
    copy->CreateAndActivateTree();
    return *copy;
}

SceneObject& SceneObject::Instantiate(std::string_view templateName, Transform* parent) {
    return Instantiate(Templates::Get(templateName), parent);
}

void SceneObject::Destroy(double delay) {
    auto self = std::static_pointer_cast<SceneObject>(shared_from_this());
    World::Get().doomed.push_back({std::move(self), nullptr, delay > 0 ? Clock::GetTime() + delay : 0});
}

// Destroys the object and everything below it now, and not at the end of the frame as Destroy() does.
void SceneObject::DestroyImmediately() {
    if (IsDestroyed()) return;
    const auto self = shared_from_this();
    Attach(nullptr, nullptr);
    DestroyTree();
    World::Get().graveyard.push_back(self);   // keeps the memory valid until the end of the frame
}

// Calls OnDestroy() of all components in the tree. The memory is freed later, when nobody uses it any more.
void SceneObject::DestroyTree() {
    // OnDestroy() may add components, so use indexes, and keep the component that is running.
    for (std::size_t i = 0; i < components.size(); ++i) std::shared_ptr(components[i])->Destroy();
    for (std::size_t i = 0; i < children.size(); ++i) children[i]->DestroyTree();
    MarkDestroyed();
}

std::string SceneObject::GetPath() const { return parent ? parent->GetPath() + "/" + name : name; }

void SceneObject::SetLayerOfTree(int newLayer) {
    ForEachInTree([newLayer](SceneObject& each) { each.layer = newLayer; });
}

void SceneObject::SetActive(bool active) {
    if (isActiveSelf == active) return;
    isActiveSelf = active;
    RefreshActive();
}

// An object is only active if the object that contains it (its parent) is active, too. Called when that may have changed. Lets the
// object and everything inside it appear and work, or stops them.
void SceneObject::RefreshActive() {
    if (!isCreated) return;   // the object is a template, for example, which never works itself
    bool mustBeActive = false;
    if (isActiveSelf && !IsDestroyed()) {   // `parent` of a destroyed object may be invalid
        mustBeActive = parent ? parent->isActive : scene != nullptr;   // without a parent, the object must be in a scene
    }
    if (mustBeActive == isActive) return;
    isActive = mustBeActive;
    ++World::Get().treeRevision;   // other code notices from this number that different objects may be visible now

    // These calls may add or remove components and children. So use indexes, and keep what is running alive (shared_ptr).
    for (std::size_t i = 0; i < components.size(); ++i) std::shared_ptr(components[i])->RefreshRunning();
    for (std::size_t i = 0; i < children.size(); ++i) std::shared_ptr(children[i])->RefreshActive();
    if (!mustBeActive) {   // RefreshRunning() doesn't do this, because components that are only disabled keep their routines
        for (std::size_t i = 0; i < components.size(); ++i) components[i]->StopAllRoutines();
    }
}

// Calls OnCreate() of all components in a new tree, parents first, and then activates the tree. Objects that were created earlier
// are only activated.
void SceneObject::CreateAndActivateTree() {
    ForEachInTree([](SceneObject& each) {
        if (each.isCreated) return;
        each.isCreated = true;
        // OnCreate() may add components, so use indexes, and keep the component that is running.
        for (std::size_t i = 0; i < each.components.size(); ++i) std::shared_ptr(each.components[i])->Create();
    });
    RefreshActive();
}

// Returns the list that contains this object: the children of its parent, or the roots of its scene.
std::vector<std::shared_ptr<SceneObject>>& SceneObject::GetSiblings() {
    static std::vector<std::shared_ptr<SceneObject>> none;
    return parent ? parent->children : scene ? scene->roots : none;
}

// Puts the object into another one (its parent), or directly into a scene if there is no parent. If both are null, the object is
// taken out of the game, and stops working.
void SceneObject::Attach(SceneObject* newParent, Scene* newScene) {
    const auto self = std::static_pointer_cast<SceneObject>(shared_from_this());   // keeps the object alive while no list has it
    SceneObject* const oldParent = parent;
    std::erase(GetSiblings(), self);   // leaves the old parent or scene, if any
    parent = newParent;
    SetScene(newParent ? newParent->scene : newScene);
    if (parent || scene) GetSiblings().push_back(self);   // GetSiblings() is now a list of the new parent or scene

    transform->MarkResized();      // the place and the size can depend on the parent
    ++World::Get().treeRevision;   // other code notices from this number that different objects may be visible now
    RefreshActive();               // the new parent may be inactive, for example
    if (oldParent == newParent) return;
    for (SceneObject* changedParent : {oldParent, newParent}) {
        if (changedParent && changedParent->isCreated) changedParent->NotifyChildrenChanged();
    }
}

// Called when the object has got or lost a child.
void SceneObject::NotifyChildrenChanged() {
    // OnChildrenChanged() may add or remove components, so use indexes, and keep the component that is running.
    for (std::size_t i = 0; i < components.size(); ++i) {
        const auto component = components[i];
        Guard([&] { component->OnChildrenChanged(); }, component->GetTypeName());
    }
}

void SceneObject::SetScene(Scene* newScene) {
    if (scene == newScene) return;
    scene = newScene;
    for (auto& child : children) child->SetScene(newScene);
}

void SceneObject::KeepAcrossScenes() {
    SceneObject* root = this;
    while (root->parent) root = root->parent;
    root->Attach(nullptr, &World::Get().GetLastingScene());
}

// Follows a path such as "Panel/Quit" or "../Panel". Returns null if there is no such object.
Handle<SceneObject> SceneObject::Find(std::string_view path) const {
    const SceneObject* at = this;
    while (at && !path.empty()) {   // each round follows one name of the path
        const auto end = std::min(path.find('/'), path.size());
        const auto step = path.substr(0, end);
        path.remove_prefix(std::min(end + 1, path.size()));
        if (step == ".") continue;
        if (step == "..") {
            at = at->parent;
            continue;
        }
        const auto found =
            std::ranges::find(at->children, step, [](auto& child) -> std::string_view { return child->name; });
        at = found == at->children.end() ? nullptr : found->get();
    }
    return const_cast<SceneObject*>(at);
}

// Components of templates are only stored. Components of objects in the game also start to work.
Component& SceneObject::AddComponent(std::shared_ptr<Component> component) {
    component->object = this;
    components.push_back(component);
    if (isCreated) {
        component->Create();
        component->RefreshRunning();
    }
    return *component;
}

void SceneObject::DestroyComponent(Component& component) {
    World::Get().doomed.push_back({std::static_pointer_cast<SceneObject>(shared_from_this()),
                                   std::static_pointer_cast<Component>(component.shared_from_this()), 0});
}

// Calls a method of all components that have it. Returns false if there is no such component.
bool SceneObject::SendMessage(std::string_view method, std::string_view argument) {
    bool isHeard = false;
    // The method may add components, so use indexes, and keep the component that is running.
    for (std::size_t i = 0; i < components.size(); ++i) {
        isHeard |= CallMethod(*std::shared_ptr(components[i]), method, argument);
    }
    return isHeard;
}

}  // namespace Engine
