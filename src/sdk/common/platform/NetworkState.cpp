#include "sdk/common/platform/NetworkState.h"

#include "engine/platform/Platform.h"

namespace Vantor::CommonSdk {

NetworkState::NetworkState(int maxFailures, std::chrono::milliseconds failureWindow,
                           std::chrono::milliseconds recheckDelay, std::shared_ptr<const ITimeFunctions> timeFunctions)
    : maxFailures(maxFailures), failureWindow(failureWindow.count()), backoff(recheckDelay.count()),
      timeFunctions(std::move(timeFunctions)) {}

bool NetworkState::IsOnline() {
    if (!Engine::Platform::IsNetworkReachable()) return false;
    const std::int64_t now = Prune();
    if (!isOnline && offlineAt + backoff < now) {
        isOnline = true;
        onNetworkStateChange(true);
    }
    return isOnline;
}

void NetworkState::NetworkFailed() {
    const std::int64_t now = Prune();
    failures.push_back(now);
    if (!isOnline || std::ssize(failures) < maxFailures) return;
    isOnline = false;
    offlineAt = now;
    onNetworkStateChange(false);
}

std::int64_t NetworkState::Prune() {
    const std::int64_t now = time.Follow(timeFunctions->GetCurrentTimeMillis());
    std::erase_if(failures, [&](std::int64_t at) { return at < now - failureWindow; });
    return now;
}

}  // namespace Vantor::CommonSdk
