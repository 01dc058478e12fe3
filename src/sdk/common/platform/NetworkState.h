#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "sdk/common/Event.h"

namespace Vantor::CommonSdk {

// Tells which hosts can be reached.
class INetworkState {
public:
    virtual ~INetworkState() = default;

    virtual bool CheckOnline(std::string_view host) = 0;     // can also set the host back online
    virtual void NetworkFailed(std::string_view host) = 0;   // call this if `host` didn't respond

    Event<bool> onNetworkStateChange;   // true if a host came back online, false if it went offline
};

// A host goes offline after too many failures within a time window. After a delay, the next call of CheckOnline() sets it
// back online. Each host has its own state, because some home networks only block analytics, and the other services
// must still work there. Only use this on the main thread.
class NetworkState : public INetworkState {
public:
    NetworkState(int maxFailures, std::chrono::milliseconds failureWindow, std::chrono::milliseconds recheckDelay);

    bool CheckOnline(std::string_view host) override;
    void NetworkFailed(std::string_view host) override;

private:
    struct Host {
        std::vector<std::int64_t> failures;   // when it has failed, oldest first
        std::int64_t offlineUntil = -1;
        bool isOnline = false;
    };
    Host& Find(std::string_view name, std::int64_t now);   // also removes failures that are too old

    const int maxFailures;
    const std::int64_t failureWindow;
    const std::int64_t pauseAfterFailures;   // in milliseconds, like `failureWindow`

    std::map<std::string, Host> hosts;
};

}  // namespace Vantor::CommonSdk
