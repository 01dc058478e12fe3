#include "game/events/pass/BattlePassStageIconSelector.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(BattlePassStageIconSelector)

void BattlePassStageIconSelector::Describe(Engine::Fields& fields) { AUTHORED(fields, activeIcons, inactiveIcons); }

void BattlePassStageIconSelector::OnCreate() {
    Assertions::Assert::IsTrue(activeIcons.size() == inactiveIcons.size(), "activeIcons.Count == inactiveIcons.Count");
}

// Shows the icon of stage `level`. Several stages in a row have the same icon. Each icon has an active and an inactive version.
// Some templates only have active icons, and use them in both lists. There, `active` must be true, or no icon is visible.
void BattlePassStageIconSelector::SetIcon(int level, bool active) {
    const int count = static_cast<int>(std::min(activeIcons.size(), inactiveIcons.size()));
    if (count == 0) return;
    const int stagesOfEach = BattlePassManager::GetInstance()->GetBPMaxLevel() / count;
    const int chosen = stagesOfEach > 0 ? std::clamp(level / stagesOfEach, 0, count - 1) : 0;
    for (int i = 0; i < count; ++i) {
        inactiveIcons[i]->SetActive(i == chosen && !active);
        activeIcons[i]->SetActive(i == chosen && active);   // must come last if both lists contain this icon
    }
}

}  // namespace Corvex
