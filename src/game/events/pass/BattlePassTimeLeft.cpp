#include "game/events/pass/BattlePassTimeLeft.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/extensions/Translation.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(BattlePassTimeLeft)

void BattlePassTimeLeft::Describe(Engine::Fields& fields) { AUTHORED(fields, leftTimeText); }

void BattlePassTimeLeft::OnCreate() { Assertions::Assert::IsNotNull(leftTimeText, "leftTimeText"); }

void BattlePassTimeLeft::OnUpdate() {
    if (BattlePassManager::HasBattlePass()) {
        leftTimeText->SetText(Translate(TimeLeftLoc, BattlePassManager::GetInstance()->GetRemainingTimeText()));
    }
}

}  // namespace Corvex
