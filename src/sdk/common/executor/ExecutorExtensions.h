#pragma once

#include <coroutine>
#include <vector>

#include "sdk/common/executor/FutureCollector.h"
#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

// Lets a coroutine wait: `co_await ExecutorExtensions::ToAsync(future)`. It goes on where the future completes, with its
// value or its error.
template <class T>
class AsyncFutureAwaiter {
public:
    explicit AsyncFutureAwaiter(IFuture<T> future) : future(std::move(future)) {}

    bool await_ready() const { return future.IsDone(); }
    void await_suspend(std::coroutine_handle<> routine) const {
        const auto held = future;   // the routine may end within the call, and this with it
        held.Finally([routine] { routine.resume(); });
    }
    T await_resume() const {
        if (const auto error = future.GetException()) std::rethrow_exception(error);
        if constexpr (!std::is_void_v<T>) return future.GetValue();
    }

private:
    IFuture<T> future;
};

class ExecutorExtensions {
public:
    static IFuture<> CompletedFuture(IExecutor& executor) {
        const auto future = executor.CreateSettableFuture();
        future.SetValue();
        return future;
    }
    template <class T>
    static IFuture<T> CompletedFuture(IExecutor& executor, T value) {
        const auto future = executor.CreateSettableFuture<T>();
        future.SetValue(std::move(value));
        return future;
    }
    template <class T = void>
    static IFuture<T> FailedFuture(IExecutor& executor, std::exception_ptr error) {
        const auto future = executor.CreateSettableFuture<T>();
        future.SetException(std::move(error));
        return future;
    }

    // What a failed or a missing future is replaced by: a value, a future, or what gives one of them.
    template <class T, class F>
    static IFuture<T> ChainCatch(IExecutor& executor, const IFuture<T>& future, F fallback) {
        if constexpr (!std::invocable<F&>) {
            return ChainCatch(executor, future, [fallback = std::move(fallback)] { return fallback; });
        } else if (future) {
            return future.Catch([fallback = std::move(fallback)](std::exception_ptr) mutable { return fallback(); });
        } else if constexpr (std::derived_from<std::invoke_result_t<F&>, AnyFuture>) {
            return fallback();
        } else {
            return CompletedFuture<T>(executor, fallback());
        }
    }

    template <class T = void>
    static IFuture<FutureCollectorValue<T>> AllOf(IExecutor& executor, const std::vector<IFuture<T>>& futures) {
        return FutureCollector<T>(executor).Add(futures).Build();
    }

    // Both values together. The error of the first counts before that of the other.
    template <class T, class F>
    static IFuture<T> Fold(const IFuture<T>& me, const IFuture<T>& other, F func) {
        return me.Then([other, func = std::move(func)](const T& first) {
            return other.Then([first, func](const T& second) -> T { return func(first, second); });
        });
    }

    // However it ends. An action that fails after a success runs again, as after a failure.
    template <class T>
    static IFuture<T> OnComplete(const IFuture<T>& me, std::function<void()> act) {
        const auto passOn = [act](const auto&... value) -> T {
            act();
            return T(value...);
        };
        return me.Then(passOn).template Catch<T>([act](std::exception_ptr) { act(); });
    }

    template <class T>
    static AsyncFutureAwaiter<T> ToAsync(const IFuture<T>& future) {
        return AsyncFutureAwaiter<T>(future);
    }
};

}  // namespace Vantor::CommonSdk
