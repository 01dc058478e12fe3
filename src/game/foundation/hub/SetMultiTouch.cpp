#include "game/foundation/hub/SetMultiTouch.h"

#include "engine/input/Input.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(SetMultiTouch)

void SetMultiTouch::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, enable); }
void SetMultiTouch::OnEnable() { Engine::Input::isMultiTouch = enable; }

}  // namespace Corvex
