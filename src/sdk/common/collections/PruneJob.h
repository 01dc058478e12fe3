#pragma once

#include <chrono>

#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

// Has an executor look after a cache again and again, as long as this lives.
class PruneJob {
public:
    static constexpr std::chrono::milliseconds usual = std::chrono::minutes(5);

    PruneJob(std::shared_ptr<IExecutor> executor, std::function<void()> prune, std::chrono::milliseconds frequency = usual)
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
        pending.Finally([this] { Start(frequency); });   // however it ends
    }
    // The next time is a whole interval away.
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
