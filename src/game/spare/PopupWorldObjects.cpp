#include "game/spare/PopupWorldObjects.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex::Zuzivaz {

REGISTER_COMPONENT(PopupWorldObjects)

void PopupWorldObjects::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, anchor);
    fields.AddMethod("InitBackground", &PopupWorldObjects::InitBackground);
}

void PopupWorldObjects::OnCreate() { ASSERT_PRESENT(anchor); }

void PopupWorldObjects::InitBackground(Engine::Handle<Engine::SceneObject> original) {
    if (shown) shown->Destroy();
    shown = Engine::SceneObject::Instantiate(*original, anchor.Get());
}

}  // namespace Corvex::Zuzivaz
