#include "engine/scene/World.h"

#include "engine/core/Barrier.h"
#include "engine/core/Clock.h"
#include "engine/scene/Fields.h"
#include "engine/scene/Templates.h"

namespace Engine {

World& World::Get() {
    static World& world = *new World;   // never destroyed, because components may still exist when static objects are destroyed
    return world;
}

void World::Reset() {
    World& old = Get();
    old.isQuitting = true;   // turns off warnings about routines that can't be started
    for (std::size_t i = old.scenes.size(); i-- > 0;) {
        while (!old.scenes[i]->roots.empty()) old.scenes[i]->roots.back()->DestroyImmediately();
    }
    old.routines.Clear();
    old.doomed.clear();
    old.listed.clear();
    old.newlyListed.clear();
    old.operations.clear();
    old.scenes.resize(1);
    old.activeScene = &old.AddScene("Main");
    old.activeSceneChanged.Clear();
    old.sceneLoaded.Clear();
    old.isQuitting = false;
    old.isPaused = false;
    old.graveyard.clear();
}

World::World() {
    AddScene("");
    activeScene = &AddScene("Main");
}

void World::Step() {
    Clock::BeginFrame();
    RunFrame();
}

void World::Step(double seconds) {
    Clock::BeginFrame(seconds);
    RunFrame();
}

void World::RunFrame() {
    inputPhase();
    StartNew();
    Update();
    routines.Step();
    animationPhase();
    LateUpdate();
    layoutPhase();
    drawPhase();
    routines.StepEndOfFrame();
    MoveSceneOperations();
    DestroyDue();
}

void World::List(Component& component) {
    if (component.isListed) return;
    component.isListed = true;
    newlyListed.push_back(&component);
}

void World::StartNew() {
    listed.insert(listed.end(), newlyListed.begin(), newlyListed.end());
    newlyListed.clear();
    for (std::size_t i = 0; i < listed.size(); ++i) {
        Component& component = *listed[i];
        if (component.isStarted || !component.isRunning) continue;
        component.isStarted = true;
        GuardStart(component, [&] { component.OnStart(); });
    }
}

void World::Update() {
    for (std::size_t i = 0; i < listed.size(); ++i) {
        Component& component = *listed[i];
        if (component.isRunning && component.isStarted && component.hasUpdate) {
            Guard([&] { component.OnUpdate(); }, "in OnUpdate");
        }
    }
}

void World::LateUpdate() {
    for (std::size_t i = 0; i < listed.size(); ++i) {
        Component& component = *listed[i];
        if (component.isRunning && component.isStarted && component.hasLateUpdate) {
            Guard([&] { component.OnLateUpdate(); }, "in OnLateUpdate");
        }
    }
    // Remove components that don't need further calls. Disabled components are added again when they are enabled.
    std::erase_if(listed, [](Component* component) {
        const bool stays =
            component->isRunning && (!component->isStarted || component->hasUpdate || component->hasLateUpdate);
        if (!stays) component->isListed = false;
        return !stays;
    });
}

void World::DestroyDue() {
    const double now = Clock::GetTime();
    for (std::size_t i = 0; i < doomed.size(); ++i) {
        if (doomed[i].due > now) continue;
        const Doomed next = std::move(doomed[i]);
        doomed[i].object = nullptr;
        if (next.component) {
            next.component->Destroy();
            std::erase(next.object->components, next.component);
            graveyard.push_back(next.component);
        } else {
            next.object->DestroyImmediately();
        }
    }
    std::erase_if(doomed, [](const Doomed& each) { return !each.object; });
    if (graveyard.empty()) return;

    const auto isGone = [](Component* component) { return component->IsDestroyed(); };
    std::erase_if(listed, isGone);
    std::erase_if(newlyListed, isGone);
    const auto freed = std::exchange(graveyard, {});
}

Scene& World::AddScene(const std::string& name) { return *scenes.emplace_back(std::make_unique<Scene>(name)); }

Scene* World::FindScene(std::string_view name) const {
    for (std::size_t i = 1; i < scenes.size(); ++i) {
        if (scenes[i]->GetName() == name) return scenes[i].get();
    }
    return nullptr;
}

void World::SetActiveScene(Scene& scene) {
    if (activeScene == &scene) return;
    Scene& from = *activeScene;
    activeScene = &scene;
    activeSceneChanged(from, scene);
}

std::shared_ptr<SceneOperation> World::LoadScene(const std::string& name, bool additive) {
    auto operation = std::make_shared<SceneOperation>();
    operation->sceneName = name;
    operation->isAdditive = additive;
    operations.push_back(operation);
    return operation;
}

std::shared_ptr<SceneOperation> World::UnloadScene(const std::string& name) {
    auto operation = LoadScene(name);
    operation->isUnload = true;
    return operation;
}

void World::MoveSceneOperations() {
    const auto moving = operations;
    for (const auto& operation : moving) {
        if (operation->isUnload) {
            if (Scene* scene = FindScene(operation->sceneName)) RemoveScene(*scene);
        } else if (!operation->content) {
            operation->content = Templates::Load("scenes/" + operation->sceneName + ".xml");
            operation->progress = 0.9f;
            continue;
        } else if (!operation->allowActivation) {
            continue;
        } else {
            std::vector<Scene*> replaced;
            for (std::size_t i = 1; i < scenes.size(); ++i) replaced.push_back(scenes[i].get());
            Scene& scene = AddScene(operation->sceneName);
            const auto roots = operation->content->GetChildren();
            for (auto& root : roots) root->Attach(nullptr, &scene);
            if (!operation->isAdditive) {
                SetActiveScene(scene);
                for (Scene* old : replaced) RemoveScene(*old);
            }
            for (auto& root : roots) root->CreateTree();
            sceneLoaded(scene);
        }
        operation->progress = 1;
        operation->isDone = true;
    }
    std::erase_if(operations, [](const auto& operation) { return operation->isDone; });
}

void World::RemoveScene(Scene& scene) {
    while (!scene.roots.empty()) scene.roots.back()->DestroyImmediately();
    if (activeScene == &scene)
        SetActiveScene(scenes.size() > 2 ? *scenes[scenes[1].get() == &scene ? 2 : 1] : AddScene("Main"));
    std::erase_if(scenes, [&](const auto& each) { return each.get() == &scene; });
}

Handle<SceneObject> World::Find(std::string_view path) const {
    const auto end = std::min(path.find('/'), path.size());
    for (auto& scene : scenes) {
        for (auto& root : scene->GetRoots()) {
            if (root->GetName() != path.substr(0, end)) continue;
            if (auto found = root->Find(path.substr(std::min(end + 1, path.size())))) return found;
        }
    }
    return nullptr;
}

Handle<SceneObject> World::FindByTag(std::string_view tag) const {
    Handle<SceneObject> found;
    for (auto& scene : scenes) {
        for (auto& root : scene->GetRoots()) {
            root->ForEachInTree([&](SceneObject& each) {
                if (!found && each.IsActive() && each.GetTag() == tag) found = &each;
            });
        }
    }
    return found;
}

template <class F>
void World::ForEachComponent(const F& call) {
    std::vector<std::shared_ptr<Component>> present;
    for (auto& scene : scenes) {
        for (auto& root : scene->roots) {
            root->ForEachInTree([&](SceneObject& each) {
                for (auto& component : each.components) {
                    if (component->isRunning) present.push_back(component);
                }
            });
        }
    }
    for (auto& component : present) {
        if (!component->IsDestroyed()) Guard([&] { call(*component); }, component->GetTypeName());
    }
}

void World::SetFocus(bool hasFocus) {
    ForEachComponent([=](Component& component) { component.OnFocus(hasFocus); });
}
void World::SetPaused(bool pauses) {
    if (std::exchange(isPaused, pauses) == pauses) return;
    ForEachComponent([=](Component& component) { component.OnPause(pauses); });
}
void World::ReportLowMemory() {
    ForEachComponent([](Component& component) { component.OnLowMemory(); });
}
void World::Quit() {
    if (std::exchange(isQuitting, true)) return;
    SetPaused(true);
    ForEachComponent([](Component& component) { component.OnQuit(); });
}

}  // namespace Engine
