#pragma once

#include <chrono>

#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

// Calls `prune` on the executor at regular intervals, until this object is destroyed.
class PruneJob {
public:
    static constexpr std::chrono::milliseconds defaultFrequency = std::chrono::minutes(5);

    PruneJob(std::shared_ptr<IExecutor> executor, std::function<void()> prune,
             std::chrono::milliseconds frequency = defaultFrequency)
        : executor(std::move(executor)), prune(std::move(prune)), frequency(frequency) {}
    ~PruneJob() {
        isOver = true;
        if (pending) pending.Cancel();
    }
    PruneJob(const PruneJob&) = delete;
    PruneJob& operator=(const PruneJob&) = delete;

    void Start() { Start(frequency); }
    void Start(std::chrono::milliseconds first) {
        if (!executor || isOver) return;
        pending = executor->Execute(first.count(), prune);
        pending.Finally([this] { Start(frequency); });   // starts the next interval, even after an error or a Reset()
    }
    // Restarts the current interval.
    void Reset() {
        if (pending) IFuture<>(pending).Cancel();
    }

private:
    const std::shared_ptr<IExecutor> executor;
    const std::function<void()> prune;
    const std::chrono::milliseconds frequency;
    IFuture<> pending;
    bool isOver = false;
};

}  // namespace Vantor::CommonSdk
