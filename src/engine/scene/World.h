#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

// A group of objects that are loaded and unloaded together.
class Scene {
public:
    explicit Scene(std::string name) : name(std::move(name)) {}

    const std::string& GetName() const { return name; }
    const std::vector<std::shared_ptr<SceneObject>>& GetRoots() const { return roots; }

private:
    friend class SceneObject;
    friend class World;

    std::string name;
    std::vector<std::shared_ptr<SceneObject>> roots;
};

// The progress of loading or unloading a scene. Each step takes one frame.
class SceneOperation {
public:
    float GetProgress() const { return progress; }
    bool IsDone() const { return isDone; }

    // If this is false, loading stops at 0.9, before the scene's objects become active.
    bool allowActivation = true;

private:
    friend class World;

    std::string sceneName;
    bool isUnload = false, isAdditive = false;
    std::shared_ptr<SceneObject> content;   // loaded, but not active yet
    float progress = 0;
    bool isDone = false;
};

// Contains all scenes, and runs the frames. The order within a frame is: web requests and input, OnStart, OnUpdate,
// routines, animations, OnLateUpdate, layout, drawing, end-of-frame routines, destruction of objects.
class World {
public:
    static World& Get();
    static void Reset();   // destroys everything; tests call this first

    // Run one frame. During the frame, the events from `inputPhase` to `drawPhase` are called, so that other parts of
    // the engine can do their work.
    void Step();                    // advances the clock by the real time since the last frame
    void Step(double seconds);      // advances the clock by this time
    Event<> inputPhase, animationPhase, layoutPhase, drawPhase;

    std::shared_ptr<SceneOperation> LoadScene(const std::string& name, bool additive = false);
    std::shared_ptr<SceneOperation> UnloadScene(const std::string& name);
    Scene& AddScene(const std::string& name);          // adds an empty scene
    Scene* FindScene(std::string_view name) const;
    Scene& GetActiveScene() const { return *activeScene; }   // new objects without a parent are added to this scene
    void SetActiveScene(Scene& scene);
    const std::vector<std::unique_ptr<Scene>>& GetScenes() const { return scenes; }
    Scene& GetLastingScene() const { return *scenes.front(); }   // contains objects that stay when scenes change
    Event<Scene&, Scene&> activeSceneChanged;                    // passes the old and the new scene
    Event<Scene&> sceneLoaded;

    Handle<SceneObject> Find(std::string_view path) const;       // starts at the roots; also finds inactive objects
    Handle<SceneObject> FindByTag(std::string_view tag) const;   // only finds active objects
    template <class T> Handle<T> FindComponent(bool withInactive = false) const;
    template <class T> std::vector<Handle<T>> FindComponents(bool withInactive = false) const;

    void SetFocus(bool hasFocus);
    void SetPaused(bool pauses);
    void ReportLowMemory();
    void Quit();                    // calls OnPause and OnQuit; the game ends after this frame
    bool IsQuitting() const { return isQuitting; }

    // Changes whenever objects or components are added, removed, sorted, activated or deactivated.
    int GetTreeRevision() const { return treeRevision; }

    Routines routines;

private:
    friend class Component;
    friend class SceneObject;
    friend class Transform;

    World();

    void RunFrame();
    void List(Component& component);
    void StartNew();
    void Update();
    void LateUpdate();
    void ContinueSceneOperations();
    bool ContinueLoading(SceneOperation& operation);   // returns true when the scene is active
    void ActivateScene(const SceneOperation& operation);
    void ReplaceOtherScenes(Scene& newScene);
    void RemoveScene(Scene& scene);
    void DestroyDue();
    void FreeDestroyed();
    template <class F> void ForEachComponent(const F& call);

    std::vector<std::unique_ptr<Scene>> scenes;   // the first is GetLastingScene()
    Scene* activeScene = nullptr;
    std::vector<std::shared_ptr<SceneOperation>> operations;

    // Components that need calls in each frame, and those that need them from the next frame on. Plain pointers are safe
    // here, because destroyed components stay in memory until the end of the frame.
    std::vector<Component*> frameComponents;
    std::vector<Component*> newFrameComponents;
    struct Doomed {
        std::shared_ptr<SceneObject> object;
        std::shared_ptr<Component> component;   // if set, only this component is destroyed
        double due;
    };
    void DestroyNow(const Doomed& target);
    std::vector<Doomed> doomed;
    std::vector<std::shared_ptr<Object>> graveyard;

    int treeRevision = 0;
    bool isQuitting = false;
    bool isPaused = false;
};

template <class T>
std::vector<Handle<T>> World::FindComponents(bool withInactive) const {
    std::vector<Handle<T>> found;
    for (auto& scene : scenes) {
        for (auto& root : scene->GetRoots()) {
            for (auto& component : root->GetComponentsInChildren<T>(withInactive)) found.push_back(component);
        }
    }
    return found;
}

template <class T>
Handle<T> World::FindComponent(bool withInactive) const {
    for (auto& scene : scenes) {
        for (auto& root : scene->GetRoots()) {
            if (auto found = root->GetComponentInChildren<T>(withInactive)) return found;
        }
    }
    return nullptr;
}

}  // namespace Engine
