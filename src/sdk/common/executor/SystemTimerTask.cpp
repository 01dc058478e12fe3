#include "sdk/common/executor/SystemTimerTask.h"

#include <condition_variable>
#include <mutex>

namespace Vantor::CommonSdk {

void SystemTimerTask::Start() {
    Stop();
    isCounting = true;
    timer = std::jthread([this](std::stop_token stop) { WaitAndExecute(std::move(stop)); });
}

void SystemTimerTask::Stop() {
    timer = {};   // waits for the thread
    isCounting = false;
}

// Waits on a thread of its own. After the delay, the executor runs the action on another thread. If Stop() is called before that,
// the action doesn't run.
void SystemTimerTask::WaitAndExecute(std::stop_token stop) {
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any stopped;
    stopped.wait_for(lock, stop, delay, [] { return false; });   // ends after the delay, or when a stop is requested
    if (stop.stop_requested()) return;
    isCounting = false;   // for IsEnabled()
    executor->Execute(action);
}

}  // namespace Vantor::CommonSdk
