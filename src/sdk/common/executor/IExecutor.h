#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "sdk/common/executor/IFuture.h"

namespace Vantor::CommonSdk {

// Makes futures and runs work. Where and when the work runs is what tells executors apart. One lives in a shared pointer,
// for its futures ask it to run what continues them asynchronously; once it is gone, that is cancelled.
class IExecutor : public std::enable_shared_from_this<IExecutor> {
public:
    virtual ~IExecutor() = default;

    // The future has the action's result, or its end if the action returns a future. The action never runs within the call.
    template <class F>
    auto Execute(F action) {
        const auto start = CreateSettableFuture();
        start.SetValue();
        return start.Then(std::move(action), true);
    }

    // Cancelling the future stops the action, but not one that returns a future: that one's end is then ignored.
    template <class F>
    auto Execute(std::int64_t delayMs, F action) {
        const auto start = CreateSettableFuture();
        const auto stop = RunLater(delayMs, [start] { start.SetValue(); });
        const auto end = start.Then(std::move(action));
        if constexpr (!std::derived_from<std::invoke_result_t<F&>, AnyFuture>) {
            end.Catch([stop](std::exception_ptr) { stop(); });
        }
        return end;
    }

    template <class T = void>
    ISettableFuture<T> CreateSettableFuture() {
        return ISettableFuture<T>(weak_from_this());
    }

    virtual void Run(std::function<void()> work) = 0;

    // What it returns stops the work while that still waits, without holding it.
    virtual std::function<void()> RunLater(std::int64_t delayMs, std::function<void()> work) = 0;
};

}  // namespace Vantor::CommonSdk
