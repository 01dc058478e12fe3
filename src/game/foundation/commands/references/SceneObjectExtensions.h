#pragma once

#include "engine/scene/SceneObject.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/foundation/commands/Ref.h"

namespace CommandLibrary {

// Place references of a scene object, and queues of its own: they are updated every frame, for as long as it lives.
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

    // In sequence, side by side with everything else that was scheduled there.
    static void Schedule(Handle<Engine::SceneObject> sceneObject, CommandList commands);
    static void Schedule(Handle<Engine::SceneObject> sceneObject, Command auto... commands) {
        Schedule(sceneObject, ListCommands(std::move(commands)...));
    }
};

}  // namespace CommandLibrary
