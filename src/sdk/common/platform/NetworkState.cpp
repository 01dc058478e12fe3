#include "sdk/common/platform/NetworkState.h"

#include "engine/platform/Platform.h"

namespace Vantor::CommonSdk {

NetworkState::NetworkState(int maxFailures, std::chrono::milliseconds failureWindow,
                           std::chrono::milliseconds recheckDelay, std::shared_ptr<const ITimeFunctions> timeFunctions)
    : maxFailures(maxFailures), failureWindow(failureWindow.count()), backoff(recheckDelay.count()),
      timeFunctions(std::move(timeFunctions)) {}

// Tells whether requests to a host should be sent. A host that has failed too often is offline for a while. After that, this
// function sets it back online, so that the next request can try it again.
bool NetworkState::CheckOnline(std::string_view name) {
    if (!Engine::Platform::IsNetworkReachable()) return false;
    const std::int64_t now = time.Advance(timeFunctions->GetCurrentTimeMillis());   // unlike the clock, never goes back
    Host& host = Find(name, now);
    const bool mayTryAgain = !host.isOnline && host.offlineAt + backoff < now;
    if (mayTryAgain) {
        host.isOnline = true;
        onNetworkStateChange(true);
    }
    return host.isOnline;
}

// Notes that a host didn't respond. After several failures within a short time, the host counts as offline, and gets no requests
// for a while.
void NetworkState::NetworkFailed(std::string_view name) {
    const std::int64_t now = time.Advance(timeFunctions->GetCurrentTimeMillis());   // unlike the clock, never goes back
    Host& host = Find(name, now);   // without the failures that are too old to count
    host.failures.push_back(now);
    if (!host.isOnline || std::ssize(host.failures) < maxFailures) return;
    host.isOnline = false;
    host.offlineAt = now;
    onNetworkStateChange(false);
}

NetworkState::Host& NetworkState::Find(std::string_view name, std::int64_t now) {
    Host& host = hosts[std::string(name)];
    std::erase_if(host.failures, [&](std::int64_t at) { return at < now - failureWindow; });
    return host;
}

}  // namespace Vantor::CommonSdk
