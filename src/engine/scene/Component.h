#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/core/Object.h"
#include "engine/scene/Routine.h"

namespace Engine {

class Fields;
class SceneObject;
class Transform;

// What gives a scene object its behaviour. The calls come in this order: OnCreate for every component of a new tree,
// parents before children, inactive ones included; OnEnable, before Instantiate returns; OnStart when the next updates
// begin, then OnUpdate and OnLateUpdate each frame; OnDisable; OnDestroy at the end of the frame in which it is destroyed.
class Component : public Object {
public:
    SceneObject& GetObject() const { return *object; }
    Transform& GetTransform() const;
    const std::string& GetName() const;   // of the object

    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const { return isRunning; }   // between OnEnable and OnDisable

    template <class T> Handle<T> GetComponent() const;
    template <class T> Handle<T> GetComponentInChildren(bool withInactive = false) const;
    template <class T> Handle<T> GetComponentInParent() const;
    template <class T> std::vector<Handle<T>> GetComponentsInChildren(bool withInactive = false) const;

    // The first step runs at once. It ends when the object is deactivated or destroyed.
    RunningRoutine StartRoutine(Routine routine);
    void StopAllRoutines();

    // Names each authored field and each method that messages may call. Loading, copying, animation and the check of all
    // templates go by this.
    virtual void Describe(Fields& fields);

    // After fields were loaded, copied or animated.
    virtual void OnFieldsChanged() {}

    std::string_view GetTypeName() const;   // "PopupPause"

protected:
    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    virtual void OnUpdate();       // a component that doesn't override these is asked once, and then no more
    virtual void OnLateUpdate();
    virtual void OnDisable() {}
    virtual void OnDestroy() {}

    virtual void OnFocus(bool hasFocus) {}
    virtual void OnPause(bool isPaused) {}
    virtual void OnQuit() {}
    virtual void OnLowMemory() {}
    virtual void OnChildrenChanged() {}

private:
    friend class SceneObject;
    friend class World;

    void RefreshRunning();
    void Create();
    void Destroy();

    SceneObject* object = nullptr;
    bool isEnabled = true;
    bool isCreated = false;
    bool isRunning = false;
    bool isStarted = false;
    bool isListed = false;   // among those that World calls each frame
    bool hasUpdate = true;
    bool hasLateUpdate = true;
};

}  // namespace Engine

#include "engine/scene/SceneObject.h"
