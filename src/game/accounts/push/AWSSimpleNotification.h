#pragma once

#include "engine/scene/Component.h"
#include "game/device/NetworkReachabilityChecker.h"

namespace Corvex {

// Tells the backend where it can send messages for the player. The level map asks for the first time, when he has come far
// enough to know why; from then on each start does.
class AWSSimpleNotification : public Engine::Component {
public:
    void Register();

protected:
    void OnStart() override;

private:
    void OnReachabilityChanged(const NetworkReachabilityChangedEventArgs& e);
    void RegisterService();
    Engine::Routine AskForPermission();

    bool isRegistering = false;
};

}  // namespace Corvex
