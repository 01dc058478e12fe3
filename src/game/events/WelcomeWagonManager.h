#pragma once

#include <memory>

#include "engine/core/Clock.h"
#include "engine/scene/Component.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/hub/IStartable.h"

namespace Corvex {

// Who comes back after a long time finds a present on the map, and easier levels for some days, until he is at home again.
class WelcomeWagonManager : public Engine::Component, public IStartable {
public:
    std::shared_ptr<const WelcomeWagon> GetConfig() const;   // the one for this player, if any

    CommandLibrary::CommandEnumerator TryTriggerWelcomeWagon(bool ignoreCooldown);

    bool IsActive() const;                   // whether levels are easier now
    float GetAdditionalWinChance() const;    // falls to 0 by then

    Engine::Routine Start() override;
    Engine::Routine LateStart() override;

protected:
    void OnFocus(bool hasFocus) override;

private:
    void NoteReturn(double absence);
    bool WasClockAhead() const;
    double GetAbsence() const;

    double longestAbsence = 0;               // in seconds, since the last present
    Engine::UtcTime returnedAt;              // from that one
    int roundsBefore = 0;                    // that he had ended by then
};

}  // namespace Corvex
