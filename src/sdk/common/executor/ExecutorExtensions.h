#pragma once

#include <coroutine>
#include <mutex>
#include <optional>
#include <vector>

#include "sdk/common/executor/FutureCollector.h"
#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

// Lets a coroutine wait for a future: `co_await ExecutorExtensions::ToAsync(future)`. The coroutine continues on the
// thread that completes the future, with its value or its error.
//
// This class keeps a copy of the error, because another Catch() can clear the error of the future.
template <class T>
class AsyncFutureAwaiter {
public:
    explicit AsyncFutureAwaiter(const IFuture<T>& future) {
        future.Then([outcome = outcome](const auto&... value) { outcome->End({}, value...); })
            .Catch([outcome = outcome](std::exception_ptr error) { outcome->End(error); });
    }
    AsyncFutureAwaiter(const AsyncFutureAwaiter&) = delete;
    ~AsyncFutureAwaiter() { outcome->Await(nullptr); }   // a destroyed coroutine must not be resumed

    bool await_ready() const { return false; }
    bool await_suspend(std::coroutine_handle<> routine) const { return outcome->Await(routine); }
    T await_resume() const {
        if (outcome->error) std::rethrow_exception(outcome->error);
        if constexpr (!std::is_void_v<T>) return std::move(*outcome->value);
    }

private:
    struct Outcome {
        using Value = std::conditional_t<std::is_void_v<T>, bool, T>;

        bool Await(std::coroutine_handle<> newRoutine) {   // returns false if the future is already done
            std::scoped_lock lock(mutex);
            routine = newRoutine;
            return !isDone;
        }
        // Stores the result of the future, and continues the coroutine if it is already waiting.
        void End(std::exception_ptr newError, std::optional<Value> newValue = {}) {
            std::coroutine_handle<> waiting;
            {
                std::scoped_lock lock(mutex);
                if (isDone) return;
                isDone = true;
                error = std::move(newError);
                value = std::move(newValue);
                waiting = routine;
            }
            if (waiting) waiting.resume();
        }

        std::mutex mutex;
        std::coroutine_handle<> routine;
        bool isDone = false;
        std::exception_ptr error;
        std::optional<Value> value;
    };

    const std::shared_ptr<Outcome> outcome = std::make_shared<Outcome>();
};

class ExecutorExtensions {
public:
    static IFuture<> CompletedFuture(IExecutor& executor) {
        const auto future = executor.CreateSettableFuture();
        future.SetValue();
        return future;
    }
    // Returns a future that already has a value.
    template <class T>
    static IFuture<T> CompletedFuture(IExecutor& executor, T value) {
        const auto future = executor.CreateSettableFuture<T>();
        future.SetValue(std::move(value));
        return future;
    }
    // Returns a future that has already failed.
    template <class T = void>
    static IFuture<T> FailedFuture(IExecutor& executor, std::exception_ptr error) {
        const auto future = executor.CreateSettableFuture<T>();
        future.SetException(std::move(error));
        return future;
    }

    // Returns the value of `future`, or `fallback` if `future` is null or fails. `fallback` can be a value, a future,
    // or a function that returns one of them.
    template <class T, class F>
    static IFuture<T> ChainCatch(IExecutor& executor, const IFuture<T>& future, F fallback) {
        if constexpr (!std::invocable<F&>) {   // start again with a function that returns the value or future
            return ChainCatch(executor, future, [fallback = std::move(fallback)] { return fallback; });
        } else {
            if (future) return future.Catch([fallback = std::move(fallback)](std::exception_ptr) mutable { return fallback(); });
            // Without a future, the result is the fallback.
            constexpr bool returnsFuture = std::derived_from<std::invoke_result_t<F&>, AnyFuture>;
            if constexpr (returnsFuture) {
                return fallback();
            } else {
                return CompletedFuture<T>(executor, fallback());
            }
        }
    }

    template <class T = void>
    static IFuture<FutureCollectorValue<T>> AllOf(IExecutor& executor, const std::vector<IFuture<T>>& futures) {
        return FutureCollector<T>(executor).Add(futures).Build();
    }

    // Waits for two futures, and combines their values with `combine`. If both fail, the result has the error of `first`.
    template <class T, class F>
    static IFuture<T> Fold(const IFuture<T>& first, const IFuture<T>& second, F combine) {
        return first.Then([second, combine = std::move(combine)](const T& firstValue) {
            return second.Then([firstValue, combine](const T& secondValue) -> T { return combine(firstValue, secondValue); });
        });
    }

    // Calls `action` when `future` has succeeded or failed. The returned future has the same value or error, but only ends after
    // `action`, which must not throw.
    template <class T>
    static IFuture<T> OnComplete(const IFuture<T>& future, std::function<void()> action) {
        const auto onSuccess = [action](const auto&... value) -> T {   // if T is void, there is no value
            action();
            return T(value...);
        };
        const auto onFailure = [action](std::exception_ptr) { action(); };   // returns no other value, so the error stays
        return future.Then(onSuccess).template Catch<T>(onFailure);
    }

    template <class T>
    static AsyncFutureAwaiter<T> ToAsync(const IFuture<T>& future) {
        return AsyncFutureAwaiter<T>(future);
    }
};

}  // namespace Vantor::CommonSdk
