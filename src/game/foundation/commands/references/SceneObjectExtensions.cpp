#include "game/foundation/commands/references/SceneObjectExtensions.h"

#include "game/foundation/commands/CommandBehaviour.h"
#include "game/foundation/commands/references/TransformExtensions.h"

namespace CommandLibrary {
namespace {

Engine::Transform& GetTransform(Handle<Engine::SceneObject> sceneObject) {
    return CheckArgumentNonNull(sceneObject, "sceneObject")->GetTransform();
}

CommandBehaviour& GetCommandBehaviour(Handle<Engine::SceneObject> gm) {
    const auto behaviour = CheckArgumentNonNull(gm, "sceneObject")->GetComponent<CommandBehaviour>();
    return behaviour ? *behaviour : gm->AddComponent<CommandBehaviour>();
}

}  // namespace

Ref<Vector3> SceneObjectExtensions::ToPositionRef(Handle<Engine::SceneObject> sceneObject, bool isLocalSpace) {
    return TransformExtensions::ToPositionRef(GetTransform(sceneObject), isLocalSpace);
}
Ref<Quaternion> SceneObjectExtensions::ToRotationRef(Handle<Engine::SceneObject> sceneObject, bool isLocalSpace) {
    return TransformExtensions::ToRotationRef(GetTransform(sceneObject), isLocalSpace);
}
Ref<Vector3> SceneObjectExtensions::ToScaleRef(Handle<Engine::SceneObject> sceneObject) {
    return TransformExtensions::ToScaleRef(GetTransform(sceneObject));
}

CommandQueue SceneObjectExtensions::Queue(Handle<Engine::SceneObject> sceneObject, CommandList commands) {
    return GetCommandBehaviour(sceneObject).Queue(std::move(commands));
}
void SceneObjectExtensions::RemoveQueue(Handle<Engine::SceneObject> sceneObject, const CommandQueue& queue) {
    GetCommandBehaviour(sceneObject).RemoveQueue(queue);
}
void SceneObjectExtensions::Schedule(Handle<Engine::SceneObject> sceneObject, CommandList commands) {
    GetCommandBehaviour(sceneObject).Schedule(std::move(commands));
}

}  // namespace CommandLibrary
