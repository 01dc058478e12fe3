#include "game/maps/InterfaceUserPic.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(InterfaceUserPic)

void InterfaceUserPic::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, playerImage); }

void InterfaceUserPic::OnEnable() { playerImage->SetMyProfile(); }   // also shows later changes

}  // namespace Corvex
