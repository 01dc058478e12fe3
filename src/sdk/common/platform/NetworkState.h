#pragma once

#include <chrono>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "sdk/common/Event.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {

// Which hosts the SDKs may ask.
class INetworkState {
public:
    virtual ~INetworkState() = default;

    virtual bool IsOnline(std::string_view host) = 0;
    virtual void NetworkFailed(std::string_view host) = 0;   // a request to it got no answer

    Event<bool> onNetworkStateChange;   // with whether a host may be asked now that couldn't, or the other way round
};

// A host goes off after too many failures within a window. Only somebody who asks for it brings it on again, once it has been
// off for a while. It says nothing about the others: many a home keeps analytics out, and its players still have names and
// clubs. Asked on the main thread alone.
class NetworkState : public INetworkState {
public:
    NetworkState(int maxFailures, std::chrono::milliseconds failureWindow, std::chrono::milliseconds recheckDelay,
                 std::shared_ptr<const ITimeFunctions> timeFunctions);

    bool IsOnline(std::string_view host) override;
    void NetworkFailed(std::string_view host) override;

private:
    struct Host {
        std::vector<std::int64_t> failures;   // when they were, oldest first
        std::int64_t offlineAt = 0;
        bool isOnline = false;
    };
    Host& Find(std::string_view name, std::int64_t now);   // without what is too long ago

    const int maxFailures;
    const std::int64_t failureWindow;
    const std::int64_t backoff;
    const std::shared_ptr<const ITimeFunctions> timeFunctions;

    ForwardTime time;
    std::map<std::string, Host> hosts;
};

}  // namespace Vantor::CommonSdk
