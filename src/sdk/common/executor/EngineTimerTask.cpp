#include "sdk/common/executor/EngineTimerTask.h"

namespace Vantor::CommonSdk {

EngineTimerTask::EngineTimerTask(std::function<void()> action, std::int64_t delayMs, std::weak_ptr<EngineThread> thread)
    : action(std::move(action)), delayMs(delayMs), thread(std::move(thread)) {}

void EngineTimerTask::Start() {
    if (const auto runner = thread.lock()) runner->Start(shared_from_this());
}

void EngineTimerTask::Stop() {
    if (const auto runner = thread.lock()) runner->Stop(*this);
}

bool EngineTimerTask::IsEnabled() const {
    const auto runner = thread.lock();
    return runner && runner->IsWaiting(*this);
}

}  // namespace Vantor::CommonSdk
