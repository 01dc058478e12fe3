#pragma once

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"

namespace Corvex {

// The gift for who comes back after a long time is still to come.
class WelcomeWagonManager : public Engine::Component {
public:
    bool IsActive() const { return false; }
    float GetAdditionalWinChance() const { return 0; }
    CommandLibrary::CommandEnumerator TryTriggerWelcomeWagon(bool ignoresCooldown) { co_return; }
};

}  // namespace Corvex
