#pragma once

#include "engine/scene/SceneObject.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

// References to the position, rotation and scale of a scene object. Also runs command queues that belong to the object.
// The queues are updated in each frame until the object is destroyed.
class SceneObjectExtensions {
public:
    static Ref<Vector3> ToPositionRef(Handle<Engine::SceneObject> sceneObject, bool isLocalSpace = false);
    static Ref<Quaternion> ToRotationRef(Handle<Engine::SceneObject> sceneObject, bool isLocalSpace = false);
    static Ref<Vector3> ToScaleRef(Handle<Engine::SceneObject> sceneObject);

    static CommandQueue Queue(Handle<Engine::SceneObject> sceneObject, CommandList commands);
    static CommandQueue Queue(Handle<Engine::SceneObject> sceneObject, Command auto... commands) {
        return Queue(sceneObject, ListCommands(std::move(commands)...));
    }
    static void RemoveQueue(Handle<Engine::SceneObject> sceneObject, const CommandQueue& queue);

    // Runs the commands one after another, in parallel to everything else that is scheduled on this object.
    static void Schedule(Handle<Engine::SceneObject> sceneObject, CommandList commands);
    static void Schedule(Handle<Engine::SceneObject> sceneObject, Command auto... commands) {
        Schedule(sceneObject, ListCommands(std::move(commands)...));
    }
};

}  // namespace CommandLibrary
