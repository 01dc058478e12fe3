#pragma once

#include "engine/scene/Component.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// Registers the device for push messages at each start. The player isn't asked for permission
// before they have reached a certain level.
class AWSSimpleNotification : public Engine::Component {
public:
    void Register();
    // Call this after each level. Asks for permission once, when the player has reached the configured level.
    void RegisterAfterLevel(WorldLevelIndex level);

protected:
    void OnStart() override;

private:
    void OnReachabilityChanged(const NetworkReachabilityChangedEventArgs& e);
    void RegisterIfEnabled();
    Engine::Routine AskForPermission();

    bool isRegistering = false;
};

}  // namespace Corvex
