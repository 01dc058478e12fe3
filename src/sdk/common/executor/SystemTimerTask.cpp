#include "sdk/common/executor/SystemTimerTask.h"

#include <condition_variable>
#include <mutex>

namespace Vantor::CommonSdk {

void SystemTimerTask::Start() {
    Stop();
    isCounting = true;
    timer = std::jthread([this](std::stop_token stop) { Count(std::move(stop)); });
}

void SystemTimerTask::Stop() {
    timer = {};   // waits for the thread
    isCounting = false;
}

void SystemTimerTask::Count(std::stop_token stop) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any stopped;
    stopped.wait_for(lock, stop, delay, [] { return false; });
    if (stop.stop_requested()) return;
    isCounting = false;
    executor->Execute(action);
}

}  // namespace Vantor::CommonSdk
