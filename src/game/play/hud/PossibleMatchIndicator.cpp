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
    AUTHORED(fields, possibleMatchText, animator);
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

// Lets the number pulse after a delay, but not while the level is paused.
CommandLibrary::CommandEnumerator PossibleMatchIndicator::Highlight(float delay,
                                                                    const Zuzivaz::GameController& gameController) {
    const auto whilePaused = Commands::WaitWhile([&gameController] { return gameController.IsPaused(); });
    co_yield whilePaused;
    co_yield Commands::WaitForSecondsIfAny(delay);   // unlike WaitForSeconds(), accepts 0
    co_yield whilePaused;
    animator->SetBool("IsLow", true);   // starts the pulsing
}

void PossibleMatchIndicator::Freeze(bool freeze) { animator->speed = freeze ? 0 : 1; }

}  // namespace Corvex
