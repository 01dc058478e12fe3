#pragma once

#include "engine/scene/Component.h"
#include "game/device/NetworkReachabilityChecker.h"
#include "game/words/WorldLevelIndex.h"

namespace Corvex {

// Tells the backend where it can send messages for the player. He is asked for the first time when he has come far enough to
// know why; from then on each start tells it again.
class AWSSimpleNotification : public Engine::Component {
public:
    void Register();
    void RegisterAfterLevel(WorldLevelIndex level);   // if it is the first that is far enough

protected:
    void OnStart() override;

private:
    void OnReachabilityChanged(const NetworkReachabilityChangedEventArgs& e);
    void RegisterService();
    Engine::Routine AskForPermission();

    bool isRegistering = false;
};

}  // namespace Corvex
