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

// Waits until the delay of this timer is over, and then lets the executor run its action. This runs on a thread of its own, so that
// the timer also works while the game draws no frames. Stop() ends the delay early, and then the action doesn't run.
void SystemTimerTask::WaitAndExecute(std::stop_token stop) {
    std::mutex mutex;   // guards nothing, but `stopped` needs one
    std::unique_lock lock(mutex);
    std::condition_variable_any stopped;
    stopped.wait_for(lock, stop, delay, [] { return false; });   // ends after the delay, or when Stop() is called
    if (stop.stop_requested()) return;
    isCounting = false;   // for IsEnabled()
    executor->Execute(action);
}

}  // namespace Vantor::CommonSdk
