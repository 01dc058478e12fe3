#include "game/device/NetworkReachabilityChecker.h"

#include "engine/scene/ComponentTypes.h"

namespace Corvex {

using Engine::NetworkReachability;

REGISTER_COMPONENT(NetworkReachabilityChecker)

void NetworkReachabilityChecker::ForceCheck() {
    checks.Stop();
    checks = StartRoutine(CheckReachability());
}

void NetworkReachabilityChecker::SetLastLambdaReached(bool reached) {
    if (reached == lastLambdaReached) return;
    lastLambdaReached = reached;
    ForceCheck();
}

Engine::Routine NetworkReachabilityChecker::CheckReachability() {
    for (;;) {
        Check();
        co_await Engine::RealSeconds{SecondsBetweenChecks};
    }
}

void NetworkReachabilityChecker::Check() {
    NetworkReachability state = Engine::Platform::GetNetworkReachability();
    if (!lastLambdaReached) {
        backendRetryDue();
        state = NetworkReachability::NotReachable;
    }
    const bool isReachable = state != NetworkReachability::NotReachable;
    if (initialized && isReachable == IsLastReachable()) return;
    lastState = state;
    initialized = true;
    networkReachabilityChanged({state, lastLambdaReached});
}

}  // namespace Corvex
