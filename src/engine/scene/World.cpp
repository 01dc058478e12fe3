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

// Destroys all objects and scenes, so that a test can start with an empty world.
void World::Reset() {
    World& world = Get();
    world.isQuitting = true;   // prevents warnings if objects still try to start something while they are destroyed
    for (std::size_t i = world.scenes.size(); i-- > 0;) {
        while (!world.scenes[i]->roots.empty()) world.scenes[i]->roots.back()->DestroyImmediately();
    }
    world.routines.Clear();
    world.doomed.clear();
    world.frameComponents.clear();
    world.newFrameComponents.clear();
    world.operations.clear();
    world.scenes.resize(1);   // the first scene always exists: it is for objects that stay when scenes change
    world.activeScene = &world.AddScene("Main");
    world.activeSceneChanged.Clear();
    world.sceneLoaded.Clear();
    world.isQuitting = false;
    world.isPaused = false;
    world.graveyard.clear();   // frees the destroyed objects; comes last, because the lists above pointed to them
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

// Runs one frame. The phases are events, by which other parts of the engine do their work at the right time.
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
    ContinueSceneOperations();
    DestroyDue();
}

void World::List(Component& component) {
    if (component.isListed) return;
    component.isListed = true;
    newFrameComponents.push_back(&component);
}

// Components are the parts of objects that do something. Before the first frame in which a component is enabled, its OnStart() is
// called once. This function does that at the beginning of each frame.
void World::StartNew() {
    // `frameComponents` are the components that get calls in each frame. The new ones were enabled since the last frame.
    frameComponents.insert(frameComponents.end(), newFrameComponents.begin(), newFrameComponents.end());
    newFrameComponents.clear();
    // Look at the older ones, too. Some were enabled and disabled again before this function could start them.
    for (std::size_t i = 0; i < frameComponents.size(); ++i) {   // by index, because OnStart() may reset the world
        Component& component = *frameComponents[i];
        if (component.isStarted || !component.isRunning) continue;
        component.isStarted = true;
        GuardStart(component, [&] { component.OnStart(); });
    }
}

// Calls OnUpdate() of all active components that have one.
void World::Update() {
    for (std::size_t i = 0; i < frameComponents.size(); ++i) {   // by index: the list is empty if a component resets the world
        Component& component = *frameComponents[i];
        if (component.isRunning && component.isStarted && component.hasUpdate) {
            Guard([&] { component.OnUpdate(); }, "in OnUpdate");
        }
    }
}

// Calls OnLateUpdate() of all active components that have one. At this time, animations and routines have run.
void World::LateUpdate() {
    for (std::size_t i = 0; i < frameComponents.size(); ++i) {
        Component& component = *frameComponents[i];
        if (component.isRunning && component.isStarted && component.hasLateUpdate) {
            Guard([&] { component.OnLateUpdate(); }, "in OnLateUpdate");
        }
    }
    // Remove components that don't need further calls. Disabled components are added again when they are enabled.
    std::erase_if(frameComponents, [](Component* component) {
        const bool needsStart = !component->isStarted;   // StartNew() will call OnStart() in the next frame
        const bool stays = component->isRunning && (needsStart || component->hasUpdate || component->hasLateUpdate);
        if (!stays) component->isListed = false;
        return !stays;
    });
}

// When code calls Destroy() for an object or a component, it is only added to `doomed`. So other code can still use it in the same
// frame. This function is called at the end of the frame, and destroys everything in `doomed` that is due.
void World::DestroyDue() {
    const double now = Clock::GetTime();
    for (std::size_t i = 0; i < doomed.size(); ++i) {   // by index, because DestroyNow() can add more to `doomed`
        if (doomed[i].due > now) continue;
        const Doomed target = std::exchange(doomed[i], {});   // leaves an empty entry, which is removed below
        DestroyNow(target);
    }
    std::erase_if(doomed, [](const Doomed& each) { return !each.object; });
    FreeDestroyed();
}

// Destroys an object, or only one of its components. Their memory is freed later, by FreeDestroyed().
void World::DestroyNow(const Doomed& target) {
    if (target.component) {
        target.component->Destroy();
        std::erase(target.object->components, target.component);
        graveyard.push_back(target.component);
    } else {
        target.object->DestroyImmediately();   // also adds the object to `graveyard`
    }
}

// Frees the memory of all objects and components that were destroyed in this frame. Until then, `graveyard` keeps them in memory,
// because the lists of components contain plain pointers to them.
void World::FreeDestroyed() {
    if (graveyard.empty()) return;
    const auto isDestroyed = [](Component* component) { return component->IsDestroyed(); };
    std::erase_if(frameComponents, isDestroyed);
    std::erase_if(newFrameComponents, isDestroyed);
    // The memory is freed when this variable goes out of scope. Destructors can add more to `graveyard` then, so it must be empty.
    const auto freedAtEndOfScope = std::exchange(graveyard, {});
}

Scene& World::AddScene(const std::string& name) { return *scenes.emplace_back(std::make_unique<Scene>(name)); }

// Returns a scene that is loaded, or null.
Scene* World::FindScene(std::string_view name) const {
    for (std::size_t i = 1; i < scenes.size(); ++i) {   // the first one is GetLastingScene(), which always exists
        if (scenes[i]->GetName() == name) return scenes[i].get();
    }
    return nullptr;
}

// New objects are added to the active scene, unless they get a parent.
void World::SetActiveScene(Scene& scene) {
    if (activeScene == &scene) return;
    Scene& from = *activeScene;
    activeScene = &scene;
    activeSceneChanged(from, scene);
}

// Only notes that the scene must be loaded. ContinueSceneOperations() loads it at the end of a frame. Unless `additive` is true,
// the scene then replaces the others.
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

// A scene contains all objects of a part of the game, for example of the menu. Other code has asked to load or unload scenes. That
// is done here, at the end of each frame.
void World::ContinueSceneOperations() {
    const auto presentOperations = operations;   // a copy, because the objects of a new scene can load further scenes
    for (const auto& operation : presentOperations) {
        if (operation->isUnload) {
            if (Scene* scene = FindScene(operation->sceneName)) RemoveScene(*scene);
        } else if (!ContinueLoading(*operation)) {
            continue;   // goes on in the next frame
        }
        operation->progress = 1;
        operation->isDone = true;
    }
    std::erase_if(operations, [](const auto& operation) { return operation->isDone; });
}

// Continues to load a scene. Called in each frame until it returns true. The first call reads the scene's file. A later one adds
// its objects to the game.
bool World::ContinueLoading(SceneOperation& operation) {
    if (!operation.content) {
        operation.content = Templates::Load("scenes/" + operation.sceneName + ".xml");
        operation.progress = 0.9f;   // for progress bars; 1 means that the scene is active
        return false;
    }
    if (!operation.allowActivation) return false;   // the code that loads the scene isn't ready for it yet
    ActivateScene(operation);
    return true;
}

// A scene contains all objects of a part of the game, for example of the menu. Called when the file of a scene was loaded. Adds the
// objects to the game, and lets them begin to work. Unless the scene is additive, it replaces all other scenes.
void World::ActivateScene(const SceneOperation& operation) {
    Scene& scene = AddScene(operation.sceneName);
    const auto roots = operation.content->GetChildren();   // a copy, because Attach() takes the objects out of `content`
    for (const auto& root : roots) root->Attach(/*newParent=*/nullptr, &scene);
    if (!operation.isAdditive) ReplaceOtherScenes(scene);
    // The new objects only begin to work now, so that they can't find any objects of the old scenes.
    for (const auto& root : roots) root->CreateAndActivateTree();
    sceneLoaded(scene);
}

// Makes a scene the active one, to which new objects are added. Removes all other scenes, except the one for objects that stay when
// scenes change.
void World::ReplaceOtherScenes(Scene& newScene) {
    std::vector<Scene*> oldScenes;
    for (const auto& scene : scenes) {
        const bool stays = scene.get() == &newScene || scene.get() == &GetLastingScene();
        if (!stays) oldScenes.push_back(scene.get());
    }
    SetActiveScene(newScene);
    for (Scene* oldScene : oldScenes) RemoveScene(*oldScene);
}

// A scene contains all objects of a part of the game, for example of the menu. This destroys a scene with all its objects.
void World::RemoveScene(Scene& scene) {
    while (!scene.roots.empty()) scene.roots.back()->DestroyImmediately();
    if (activeScene == &scene) {
        // There must always be an active scene, to which new objects are added. So activate another one, or create one. The first
        // in the list isn't suitable, because it is for objects that stay when scenes change.
        const auto other = std::find_if(scenes.begin() + 1, scenes.end(), [&](const auto& each) { return each.get() != &scene; });
        SetActiveScene(other != scenes.end() ? **other : AddScene("Main"));
    }
    std::erase_if(scenes, [&](const auto& each) { return each.get() == &scene; });
}

// Finds an object by its path, for example "Canvas/Panel". The path begins with an object that has no parent.
Handle<SceneObject> World::Find(std::string_view path) const {
    const auto slash = std::min(path.find('/'), path.size());
    const std::string_view rootName = path.substr(0, slash), pathInRoot = path.substr(std::min(slash + 1, path.size()));
    for (auto& scene : scenes) {
        for (auto& root : scene->GetRoots()) {
            if (root->GetName() != rootName) continue;
            if (auto found = root->Find(pathInRoot)) return found;   // for an empty path, this is `root` itself
        }
    }
    return nullptr;
}

// Returns the first active object with this tag, or null.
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

// Calls a function for all active components. First makes a list of them, because these calls can add and remove components.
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
