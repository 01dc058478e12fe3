#include "game/events/pass/BattlePassTimeLeft.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(BattlePassTimeLeft)

void BattlePassTimeLeft::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, leftTimeText); }

void BattlePassTimeLeft::OnCreate() { Assertions::Assert::IsNotNull(leftTimeText, "leftTimeText"); }

// The pass can end while its popup is open, which closes a moment later.
void BattlePassTimeLeft::OnUpdate() {
    if (!BattlePassManager::HasBattlePass()) return;
    const auto pass = BattlePassManager::GetInstance();
    leftTimeText->SetText(pass->HasEnded() ? Translate("generic_ended") : Translate(TimeLeftLoc, pass->GetRemainingTimeText()));
}

}  // namespace Corvex
