#pragma once

#include <cstdint>
#include <functional>
#include <memory>

#include "sdk/common/executor/IFuture.h"

namespace Vantor::CommonSdk {

// Creates futures and runs work. Subclasses decide where and when the work runs. Executors must be owned by a
// std::shared_ptr. Futures run their asynchronous continuations on an executor, and cancel them if the executor no
// longer exists.
class IExecutor : public std::enable_shared_from_this<IExecutor> {
public:
    virtual ~IExecutor() = default;

    // Runs `action` soon, but never within this call. The returned future has the result of the action. If the action returns a
    // future itself, the returned future takes over its result.
    template <class F>
    auto Execute(F action) {
        const auto start = CreateSettableFuture();
        start.SetValue();   // there is nothing to wait for
        return start.Then(std::move(action), /*async=*/true);
    }

    // Runs `action` after a delay. The returned future has the result of the action. If the caller cancels this future before the
    // delay is over, the action doesn't run. There is one exception: an action that returns a future itself runs anyway, and only
    // its result is ignored.
    template <class F>
    auto Execute(std::int64_t delayMs, F action) {
        const auto delayIsOver = CreateSettableFuture();
        const auto stopTimer = RunLater(delayMs, [delayIsOver] { delayIsOver.SetValue(); });
        const auto result = delayIsOver.Then(std::move(action));
        constexpr bool returnsFuture = std::derived_from<std::invoke_result_t<F&>, AnyFuture>;
        if constexpr (!returnsFuture) {
            result.Catch([stopTimer](std::exception_ptr) { stopTimer(); });   // cancelling a future makes it fail
        }
        return result;
    }

    template <class T = void>
    ISettableFuture<T> CreateSettableFuture() {
        return ISettableFuture<T>(weak_from_this());
    }

    virtual void Run(std::function<void()> work) = 0;

    // Returns a function that cancels the work if it hasn't started yet. The returned function doesn't keep the work alive.
    virtual std::function<void()> RunLater(std::int64_t delayMs, std::function<void()> work) = 0;
};

}  // namespace Vantor::CommonSdk
