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

    const Survey* GetCurrentSurvey() const { return nullptr; }
    const BoosterSale* GetCurrentBoosterSale() const { return nullptr; }
    const BattlePass* GetCurrentBattlePass() const override { return nullptr; }
    const DogChallenge* GetCurrentDogChallenge() const override { return nullptr; }
    const LuckyWheel* GetCurrentLuckyWheel() const override { return nullptr; }
    std::vector<const CorvexEvent*> GetFutureActiveEvent() const override { return {}; }
};

}  // namespace Corvex
