#include "game/events/pass/BattlePassStageIconSelector.h"

#include <algorithm>

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/events/BattlePassManager.h"
#include "game/foundation/logging/Assert.h"

namespace Corvex {

REGISTER_COMPONENT(BattlePassStageIconSelector)

void BattlePassStageIconSelector::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, activeIcons, inactiveIcons); }

void BattlePassStageIconSelector::OnCreate() {
    Assertions::Assert::IsTrue(activeIcons.size() == inactiveIcons.size(), "activeIcons.Count == inactiveIcons.Count");
}

// Shows the icon for a stage of the city pass. There are fewer icons than stages, so several stages in a row share one. `active` is
// true if the player has reached the stage.
void BattlePassStageIconSelector::SetIcon(int level, bool active) {
    const int iconCount = static_cast<int>(std::min(activeIcons.size(), inactiveIcons.size()));
    if (iconCount == 0) return;
    const int stagesPerIcon = BattlePassManager::GetInstance()->GetBPMaxLevel() / iconCount;
    const int chosen = stagesPerIcon > 0 ? std::clamp(level / stagesPerIcon, 0, iconCount - 1) : 0;
    for (int i = 0; i < iconCount; ++i) {
        // A progress bar only shows reached stages, and has the same icons in both lists. So the active icon has to be set last.
        // Otherwise, the other line would hide it again.
        inactiveIcons[i]->SetActive(i == chosen && !active);
        activeIcons[i]->SetActive(i == chosen && active);
    }
}

}  // namespace Corvex
