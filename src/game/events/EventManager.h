#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/state/ports/IRunningEvents.h"

namespace Corvex {

class EventSetting;
struct BoosterSale;
struct Survey;

// Says which timed events of the calendar run. They are still to come: none does.
class EventManager : public Engine::Component, public IRunningEvents {
public:
    CommandLibrary::CommandEnumerator TryActivateEvent(EventSetting& setting) { co_return; }

    // What the events show on the level map: each begins if it is due, tells how far the player has come, and ends.
    CommandLibrary::CommandEnumerator TryShowStreakEvent() { co_return; }
    CommandLibrary::CommandEnumerator TryShowSuperBoosterEvent() { co_return; }
    CommandLibrary::CommandEnumerator TryShowMiniTournamentEvent() { co_return; }
    CommandLibrary::CommandEnumerator AttemptComeback() { co_return; }         // rewards of the welcome week
    CommandLibrary::CommandEnumerator ShowTilesetSelection() { co_return; }    // after the first win
    CommandLibrary::CommandEnumerator CheckForPiggySale() { co_return; }
    CommandLibrary::CommandEnumerator TryToShowSurvey() { co_return; }

    const Survey* GetCurrentSurvey() const { return nullptr; }
    const BoosterSale* GetCurrentBoosterSale() const { return nullptr; }
    const BattlePass* GetCurrentBattlePass() const override { return nullptr; }
    const DogChallenge* GetCurrentDogChallenge() const override { return nullptr; }
    const LuckyWheel* GetCurrentLuckyWheel() const override { return nullptr; }
    std::vector<const CorvexEvent*> GetFutureActiveEvent() const override { return {}; }
};

}  // namespace Corvex
