#include "game/foundation/commands/TweenTargets.h"

#include "engine/graphics/Graphic.h"
#include "game/foundation/commands/references/MaterialExtensions.h"

namespace CommandLibrary {

ColorTarget::ColorTarget(const std::shared_ptr<Engine::Material>& material)
    : color(MaterialExtensions::ToColorRef(material)) {}

Ref<Color> ColorTarget::Find(Handle<Engine::SceneObject> sceneObject) {
    const auto graphic = CheckArgumentNonNull(sceneObject, "sceneObject")->GetComponent<Engine::Graphic>();
    CheckArgumentNonNull(graphic, "graphic")->GetOwnMaterial();
    return MaterialExtensions::ToColorRef(graphic->GetMaterial());
}

}  // namespace CommandLibrary
