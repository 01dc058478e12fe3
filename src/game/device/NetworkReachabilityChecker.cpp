#include "game/device/NetworkReachabilityChecker.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

using Engine::NetworkReachability;

REGISTER_COMPONENT(NetworkReachabilityChecker)

void NetworkReachabilityChecker::ForceCheck() {
    checks.Stop();
    checks = StartRoutine(CheckRepeatedly());
}

// Tells whether the backend can be reached. ("Lambdas" are the cloud functions that it consists of.)
void NetworkReachabilityChecker::SetBackendReached(bool reached) {
    if (reached == isBackendReachable) return;
    isBackendReachable = reached;
    ForceCheck();
}

Engine::Routine NetworkReachabilityChecker::CheckRepeatedly() {
    for (;;) {
        ReportChange();
        co_await Engine::RealSeconds{SecondsBetweenChecks};
    }
}

// Called at least every 10 seconds. Tells the rest of the game if the network was lost or has come back since the last call. As
// long as the backend doesn't respond, the game acts as if there were no network.
void NetworkReachabilityChecker::ReportChange() {
    NetworkReachability state = Engine::Platform::GetNetworkReachability();
    if (!isBackendReachable) {
        backendRetryDue();   // an event: the game now sends another request, to find out if the backend responds again
        state = NetworkReachability::NotReachable;
    }
    const bool isReachable = state != NetworkReachability::NotReachable;
    const bool hasChanged = !initialized || isReachable != IsLastReachable();   // the first call always reports the state
    if (!hasChanged) return;
    lastState = state;
    initialized = true;
    networkReachabilityChanged({state, isBackendReachable});
}

}  // namespace Corvex
