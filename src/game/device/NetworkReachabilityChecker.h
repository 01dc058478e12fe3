#pragma once

#include "engine/core/Event.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Component.h"

namespace Corvex {

struct NetworkReachabilityChangedEventArgs {
    Engine::NetworkReachability networkReachability;
    bool isBackendReachable = true;   // false if the backend can't be reached
};

// Checks the network every 10 seconds, and raises an event if the connection was lost or has come back. Raises no event
// if the phone switches between mobile data and Wi-Fi.
class NetworkReachabilityChecker : public Engine::Component {
public:
    static constexpr double SecondsBetweenChecks = 10;

    Engine::NetworkReachability GetLastState() const { return lastState; }   // the state that the last event reported
    bool IsLastReachable() const { return lastState != Engine::NetworkReachability::NotReachable; }
    void ForceCheck();   // checks the network at once

    // While the backend can't be reached, this component reports that there is no network. Each check then raises
    // backendRetryDue, so that GameConfigLoader calls the backend again.
    void SetBackendReached(bool reached);
    Engine::Event<> backendRetryDue;

    Engine::Event<const NetworkReachabilityChangedEventArgs&> networkReachabilityChanged;

protected:
    void OnStart() override { ForceCheck(); }

private:
    Engine::Routine CheckRepeatedly();
    void ReportChange();   // checks the network, and raises an event if it was lost or has come back

    Engine::NetworkReachability lastState = Engine::NetworkReachability::NotReachable;
    bool initialized = false;
    bool isBackendReachable = true;
    Engine::RunningRoutine checks;
};

}  // namespace Corvex
