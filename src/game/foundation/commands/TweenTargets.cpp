#include "game/foundation/commands/TweenTargets.h"

#include "engine/graphics/Graphic.h"
#include "game/foundation/commands/references/MaterialExtensions.h"

namespace CommandLibrary {

ColorTarget::ColorTarget(const std::shared_ptr<Engine::Material>& material)
    : color(MaterialExtensions::ToColorRef(material)) {}

// Refers to the color of an object's material. Gives the object a material of its own first, so that others don't change with it.
Ref<Color> ColorTarget::Find(Handle<Engine::SceneObject> sceneObject) {
    const auto graphic = CheckArgumentNonNull(sceneObject, "sceneObject")->GetComponent<Engine::Graphic>();
    CheckArgumentNonNull(graphic, "graphic");
    graphic->GetOwnMaterial();   // creates the copy that GetMaterial() returns from now on
    return MaterialExtensions::ToColorRef(graphic->GetMaterial());
}

}  // namespace CommandLibrary
