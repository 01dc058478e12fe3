#pragma once

#include <exception>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <vector>

#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

// The values and errors of the collected futures, each in the order in which the futures completed.
template <class T = void>
struct FutureCollectorValue {
    std::vector<T> completed;
    std::vector<std::exception_ptr> exceptions;

    void Add(const T& value) { completed.push_back(value); }
    std::size_t CountCompleted() const { return completed.size(); }
};

template <>
struct FutureCollectorValue<void> {
    int completed = 0;
    std::vector<std::exception_ptr> exceptions;

    void Add() { ++completed; }
    std::size_t CountCompleted() const { return completed; }
};

template <class T = void>
class FutureCollectorException : public std::runtime_error {
public:
    explicit FutureCollectorException(FutureCollectorValue<T> value)
        : runtime_error("One or more futures threw exceptions"), value(std::move(value)) {}

    const FutureCollectorValue<T> value;   // also has the values of the futures that succeeded
};

// Combines several futures into one that completes after all of them. It has their values, or a
// FutureCollectorException if any of them failed.
template <class T = void>
class FutureCollector {
public:
    using Value = FutureCollectorValue<T>;

    explicit FutureCollector(IExecutor& executor) : state(std::make_shared<State>(executor.CreateSettableFuture<Value>())) {}

    // Adds a future to the collection. The combined future, which Build() returns, waits for all futures in the collection. It has
    // their values, or fails if one of them fails.
    FutureCollector& Add(const IFuture<T>& future) {
        {
            std::scoped_lock lock(state->mutex);
            if (state->isBuilt) throw std::invalid_argument("Cannot call Add() after Build().");
            ++state->total;
        }
        const auto addValue = [state = state](const auto&... value) {   // if T is void, there is no value
            std::scoped_lock lock(state->mutex);
            state->value.Add(value...);
        };
        const auto addError = [state = state](std::exception_ptr error) {
            std::scoped_lock lock(state->mutex);
            state->value.exceptions.push_back(error);
        };
        future.Then(addValue).Catch(addError);
        future.Finally([state = state] { state->CheckCompleted(); });   // runs after `addValue` or `addError`
        return *this;
    }
    FutureCollector& Add(const std::vector<IFuture<T>>& futures) {
        for (auto& future : futures) Add(future);
        return *this;
    }

    // Returns the combined future. After this, Add() throws.
    IFuture<Value> Build() {
        {
            std::scoped_lock lock(state->mutex);
            state->isBuilt = true;
        }
        state->CheckCompleted();
        return state->joined;
    }

private:
    struct State {
        explicit State(ISettableFuture<Value> joined) : joined(std::move(joined)) {}

        // Called when one of the collected futures has ended. If it was the last one, this completes the combined future `joined`.
        // Two threads can do that at the same time. Then only the first one has an effect.
        void CheckCompleted() {
            {
                std::scoped_lock lock(mutex);
                if (!isBuilt) return;   // more futures may be added; Build() calls this function again
                const bool areAllDone = value.CountCompleted() + value.exceptions.size() == total;
                if (!areAllDone) return;
            }
            // From now on, `value` doesn't change any more, so it can be read without the lock.
            if (value.exceptions.empty()) {
                joined.SetValue(value);
            } else {
                joined.SetException(std::make_exception_ptr(FutureCollectorException<T>(value)));
            }
        }

        const ISettableFuture<Value> joined;

        std::mutex mutex;
        Value value;
        std::size_t total = 0;
        bool isBuilt = false;
    };

    std::shared_ptr<State> state;
};

}  // namespace Vantor::CommonSdk
