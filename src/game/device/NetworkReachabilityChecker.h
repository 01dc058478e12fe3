#pragma once

#include "engine/core/Event.h"
#include "engine/platform/Platform.h"
#include "engine/scene/Component.h"

namespace Corvex {

struct NetworkReachabilityChangedEventArgs {
    Engine::NetworkReachability networkReachability;
};

// Tells how the network is reached. Noticing changes is still to come.
class NetworkReachabilityChecker : public Engine::Component {
public:
    Engine::NetworkReachability GetLastState() const { return Engine::Platform::GetNetworkReachability(); }
    Engine::Event<const NetworkReachabilityChangedEventArgs&> networkReachabilityChanged;
};

}  // namespace Corvex
