#include "game/play/hud/PossibleMatchIndicator.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using CommandLibrary::Commands;

REGISTER_COMPONENT(PossibleMatchIndicator)

void PossibleMatchIndicator::Describe(Engine::Fields& fields) {
    LIST_FIELDS(fields, possibleMatchText, animator);
}

bool PossibleMatchIndicator::IsActiveIn(const Zuzivaz::LevelData& levelData) {
    return GetPlayer().GetProgress().IsPossibleMatchActive(levelData);
}

void PossibleMatchIndicator::ShowIfUsedIn(const Zuzivaz::LevelData& levelData) {
    GetObject().SetActive(IsActiveIn(levelData));
}

void PossibleMatchIndicator::SetAmount(const std::string& amount) { possibleMatchText->SetText(amount); }

// While few matches are possible, the number pulses. This begins after `highLightDelay` seconds, and stops at once.
void PossibleMatchIndicator::ShowHighlight(bool highlight, float highLightDelay,
                                           Zuzivaz::GameController& gameController) {
    if (highlight && (isHighlighting || !GetObject().IsActive())) return;   // the indicator is hidden in some levels
    isHighlighting = highlight;
    if (!highlight) {
        highLightRoutine.Stop();
        animator->SetBool("IsLow", false);
        return;
    }
    highLightRoutine = Commands::RunOn(Highlight(highLightDelay, gameController), *this);
}

// The indicator is a number that tells the player how many matches they can make now. Called when there are only a few. The number
// begins to pulse after a delay. If the level is paused then, it begins after the pause.
CommandLibrary::CommandEnumerator PossibleMatchIndicator::Highlight(float delay,
                                                                    const Zuzivaz::GameController& gameController) {
    const auto waitForEndOfPause = Commands::WaitWhile([&gameController] { return gameController.IsPaused(); });
    co_yield waitForEndOfPause;
    co_yield Commands::WaitForSecondsIfAny(delay);   // unlike WaitForSeconds(), accepts 0
    co_yield waitForEndOfPause;
    animator->SetBool("IsLow", true);   // starts the pulsing
}

void PossibleMatchIndicator::Freeze(bool freeze) { animator->speed = freeze ? 0 : 1; }

}  // namespace Corvex
