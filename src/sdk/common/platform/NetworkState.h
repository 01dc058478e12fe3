#pragma once

#include <chrono>
#include <memory>
#include <vector>

#include "sdk/common/Event.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {

// Whether the SDKs may use the network.
class INetworkState {
public:
    virtual ~INetworkState() = default;

    virtual bool IsOnline() = 0;
    virtual void NetworkFailed() = 0;   // a request got no answer

    Event<bool> onNetworkStateChange;   // with whether it is online now
};

// Goes off after too many failures within a window. Only somebody who asks brings it on again, once it has been off for a
// while. Asked on the main thread alone.
class NetworkState : public INetworkState {
public:
    NetworkState(int maxFailures, std::chrono::milliseconds failureWindow, std::chrono::milliseconds recheckDelay,
                 std::shared_ptr<const ITimeFunctions> timeFunctions);

    bool IsOnline() override;
    void NetworkFailed() override;

private:
    std::int64_t Prune();   // returns now

    const int maxFailures;
    const std::int64_t failureWindow;
    const std::int64_t backoff;
    const std::shared_ptr<const ITimeFunctions> timeFunctions;

    ForwardTime time;
    std::vector<std::int64_t> failures;   // when they were, oldest first
    std::int64_t offlineAt = 0;
    bool isOnline = false;
};

}  // namespace Vantor::CommonSdk
