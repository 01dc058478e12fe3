#pragma once

#include "engine/core/Event.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Component.h"

namespace Corvex {

struct NetworkReachabilityChangedEventArgs {
    Engine::NetworkReachability networkReachability;
    bool lastLambdaReacherd = true;   // whether the backend was reached
};

// Looks every ten seconds how the network is reached, and tells when that was lost or came back. A change from one kind
// of network to another is none.
class NetworkReachabilityChecker : public Engine::Component {
public:
    static constexpr double SecondsBetweenChecks = 10;

    Engine::NetworkReachability GetLastState() const { return lastState; }   // that was told
    bool IsLastReachable() const { return lastState != Engine::NetworkReachability::NotReachable; }
    void ForceCheck();   // now, and not at the next of the ten seconds

    // While the backend isn't reached, nothing is, and each check looks for it.
    bool GetLastLambdaReached() const { return lastLambdaReached; }
    void SetLastLambdaReached(bool reached);
    Engine::Event<> lambdaSought;

    Engine::Event<const NetworkReachabilityChangedEventArgs&> networkReachabilityChanged;

protected:
    void OnStart() override { ForceCheck(); }

private:
    Engine::Routine CheckReachability();
    void Check();

    Engine::NetworkReachability lastState = Engine::NetworkReachability::NotReachable;
    bool initialized = false;
    bool lastLambdaReached = true;
    Engine::RunningRoutine checks;
};

}  // namespace Corvex
