#include "game/events/pass/BPRewardButtonState.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"

namespace Corvex {

REGISTER_COMPONENT(BPRewardButtonState)

void BPRewardButtonState::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, unclaimObj, claimedObj, lockerImage); }

void BPRewardButtonState::Show(ButtonState state) {
    unclaimObj->SetActive(state == ButtonState::Claimable);
    claimedObj->SetActive(state == ButtonState::Claimed);
    lockerImage->SetEnabled(state == ButtonState::Locked);
}

}  // namespace Corvex
