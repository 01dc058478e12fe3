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

private:
    void StartEasierLevels(const WelcomeWagon& wagon);
    const SettingTimestamp& GetOrCreateEnd() const;

    Engine::UtcTime lastVisit;   // when the player was last on the map, or when they stopped playing before this start
};

}  // namespace Corvex
