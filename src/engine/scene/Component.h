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

// Base class of everything that gives a scene object its behaviour. The functions are called in this order:
//
// - OnCreate, for all components of a new tree, even if they are inactive. Parents come before their children.
// - OnEnable, before Instantiate() returns
// - OnStart, before the first OnUpdate
// - OnUpdate and OnLateUpdate, in each frame
// - OnDisable
// - OnDestroy, at the end of the frame in which the component is destroyed
class Component : public Object {
public:
    SceneObject& GetObject() const { return *object; }
    Transform& GetTransform() const;
    const std::string& GetName() const;   // name of the object

    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const { return isRunning; }   // true between OnEnable and OnDisable

    template <class T> Handle<T> GetComponent() const;
    template <class T> Handle<T> GetComponentInChildren(bool withInactive = false) const;
    template <class T> Handle<T> GetComponentInParent() const;
    template <class T> std::vector<Handle<T>> GetComponentsInChildren(bool withInactive = false) const;

    // Starts a coroutine and runs its first step at once. The routine is stopped when the object is deactivated or
    // destroyed.
    RunningRoutine StartRoutine(Routine routine);
    void StopAllRoutines();

    // Lists all fields that templates can set, and all methods that can be called by name. Templates, copies and
    // animations only know what is listed here.
    virtual void Describe(Fields& fields);

    // Called after fields were loaded, copied or animated.
    virtual void OnFieldsChanged() {}

    std::string_view GetTypeName() const;   // for example "PopupPause"

protected:
    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    virtual void OnUpdate();       // called in each frame; the default version turns off further calls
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
    bool isListed = false;   // whether World::frameComponents contains this component
    bool hasUpdate = true;
    bool hasLateUpdate = true;
};

}  // namespace Engine

#include "engine/scene/SceneObject.h"
