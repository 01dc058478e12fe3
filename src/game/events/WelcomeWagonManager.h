#pragma once

#include <memory>

#include "engine/core/Clock.h"
#include "engine/scene/Component.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/hub/IStartable.h"

namespace Corvex {

class SettingTimestamp;

// Gives players who return after a long absence a gift on the map, and easier levels for a few days.
class WelcomeWagonManager : public Engine::Component, public IStartable {
public:
    std::shared_ptr<const WelcomeWagon> GetConfig() const;   // null if the calendar has no gift for this player

    CommandLibrary::CommandEnumerator TryTriggerWelcomeWagon(bool ignoreCooldown);

    bool IsActive() const;                  // whether levels are easier now
    float GetAdditionalWinChance() const;   // falls steadily to 0 while levels are easier

    Engine::Routine Start() override;
    Engine::Routine LateStart() override;

protected:
    void OnFocus(bool hasFocus) override;

private:
    void NoteReturn(double absence);
    bool WasClockAhead() const;
    double GetSecondsSinceWinBeforeReturn() const;
    double GetAbsence() const;
    bool WasAwayLongEnough(const WelcomeWagon& wagon) const;
    void StartEasierLevels(const WelcomeWagon& wagon);
    const SettingTimestamp& GetOrCreateEnd() const;

    double measuredAbsence = 0;    // in seconds; reset to 0 when the player gets the gift
    Engine::UtcTime returnedAt;   // when the longest absence ended
    int roundsAtReturn = 0;       // how many rounds the player had finished in this session at returnedAt
};

}  // namespace Corvex
