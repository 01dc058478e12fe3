#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/scene/Routine.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

// The roots of what was loaded together.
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

// A scene on its way in or out; it moves on once a frame.
class SceneOperation {
public:
    float GetProgress() const { return progress; }
    bool IsDone() const { return isDone; }

    // While false, loading rests at 0.9 with nothing of the scene awake.
    bool allowActivation = true;

private:
    friend class World;

    std::string sceneName;
    bool isUnload = false, isAdditive = false;
    std::shared_ptr<SceneObject> content;   // loaded, not yet awake
    float progress = 0;
    bool isDone = false;
};

// Everything that is alive, and the frame that moves it: finished requests and input, OnStart, OnUpdate, routines,
// animation, OnLateUpdate, layout, drawing, end-of-frame routines, destruction.
class World {
public:
    static World& Get();
    static void Reset();   // destroys everything; tests begin so

    // The whole frame. What other parts of the engine do in it, they hang into these phases.
    void Step();                    // with the time that has passed
    void Step(double seconds);      // with a chosen one
    Event<> inputPhase, animationPhase, layoutPhase, drawPhase;

    std::shared_ptr<SceneOperation> LoadScene(const std::string& name, bool additive = false);
    std::shared_ptr<SceneOperation> UnloadScene(const std::string& name);
    Scene& AddScene(const std::string& name);          // an empty one
    Scene* FindScene(std::string_view name) const;
    Scene& GetActiveScene() const { return *activeScene; }   // new roots go there
    void SetActiveScene(Scene& scene);
    const std::vector<std::unique_ptr<Scene>>& GetScenes() const { return scenes; }
    Scene& GetLastingScene() const { return *scenes.front(); }   // of objects that survive scene changes
    Event<Scene&, Scene&> activeSceneChanged;                    // from, to
    Event<Scene&> sceneLoaded;

    Handle<SceneObject> Find(std::string_view path) const;       // active or not, from the roots
    Handle<SceneObject> FindByTag(std::string_view tag) const;   // active ones
    template <class T> Handle<T> FindComponent(bool withInactive = false) const;
    template <class T> std::vector<Handle<T>> FindComponents(bool withInactive = false) const;

    void SetFocus(bool hasFocus);
    void SetPaused(bool pauses);
    void ReportLowMemory();
    void Quit();                    // a last pause, then OnQuit for all; the loop ends after this frame
    bool IsQuitting() const { return isQuitting; }

    int GetTreeRevision() const { return treeRevision; }   // changes when objects or components come, go, move or (de)activate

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
    void MoveSceneOperations();
    void DestroyDue();
    void RemoveScene(Scene& scene);
    template <class F> void ForEachComponent(const F& call);

    std::vector<std::unique_ptr<Scene>> scenes;
    Scene* activeScene = nullptr;
    std::vector<std::shared_ptr<SceneOperation>> operations;

    // Components whose objects die in this frame stay in memory until its end, so plain pointers serve here.
    std::vector<Component*> listed;
    std::vector<Component*> newlyListed;
    struct Doomed {
        std::shared_ptr<SceneObject> object;
        std::shared_ptr<Component> component;   // only this one, if set
        double due;
    };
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
