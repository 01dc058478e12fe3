#include "game/maps/friends/InterfaceFbMapButton.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/popups/friends/LogInWithFacebook.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceFbMapButton)

void InterfaceFbMapButton::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, button); }

void InterfaceFbMapButton::OnCreate() { button->clicked.Add(*this, [] { LogInWithFacebook(); }); }

}  // namespace Corvex
