#include "sdk/common/platform/NetworkState.h"

#include "engine/platform/Platform.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {

NetworkState::NetworkState(int maxFailures, std::chrono::milliseconds failureWindow,
                           std::chrono::milliseconds recheckDelay)
    : maxFailures(maxFailures), failureWindow(failureWindow.count()), pauseAfterFailures(recheckDelay.count()) {}

// Called before a request to a server (`name`). Returns false if the request shouldn't be sent, because the server has recently
// failed too often and counts as offline. After a pause, it counts as online again, so that the next request can try it.
bool NetworkState::CheckOnline(std::string_view name) {
    if (!Engine::Platform::IsNetworkReachable()) return false;
    const std::int64_t now = GetRunningTimeMillis();
    Host& host = Find(name, now);
    if (!host.isOnline && host.offlineUntil < now) {   // also the first time, because new hosts begin as offline
        host.isOnline = true;
        onNetworkStateChange(true);
    }
    return host.isOnline;
}

// Called when a server (`name`) didn't respond. After several failures within a short time, it counts as offline, and gets no
// requests for a while.
void NetworkState::NetworkFailed(std::string_view name) {
    const std::int64_t now = GetRunningTimeMillis();
    Host& host = Find(name, now);   // also removes the failures that are too old to count
    host.failures.push_back(now);
    const bool hasFailedTooOften = std::ssize(host.failures) >= maxFailures;
    if (!host.isOnline || !hasFailedTooOften) return;
    host.isOnline = false;
    host.offlineUntil = now + pauseAfterFailures;
    onNetworkStateChange(false);
}

NetworkState::Host& NetworkState::Find(std::string_view name, std::int64_t now) {
    Host& host = hosts[std::string(name)];
    std::erase_if(host.failures, [&](std::int64_t at) { return at < now - failureWindow; });
    return host;
}

}  // namespace Vantor::CommonSdk
