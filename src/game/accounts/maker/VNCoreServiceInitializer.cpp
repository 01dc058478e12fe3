#include "game/accounts/maker/VNCoreServiceInitializer.h"

#include "engine/core/Barrier.h"
#include "engine/scene/ComponentTypes.h"
#include "game/accounts/maker/AuthHelper.h"
#include "game/accounts/maker/ComplianceHelper.h"
#include "sdk/moderation/ProfanityFilterService.h"

namespace Corvex {

REGISTER_COMPONENT(VNCoreServiceInitializer)

void VNCoreServiceInitializer::OnStart() {
    Engine::Guard(AuthHelper::Initialize, "while starting the login service");
    Engine::Guard(Vantor::ProfanityFilterSdk::ProfanityFilterService::Init, "while starting the moderation service");
    Engine::Guard(ComplianceHelper::Initialize, "while starting the compliance service");
}

}  // namespace Corvex
