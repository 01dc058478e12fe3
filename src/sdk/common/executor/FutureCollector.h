#pragma once

#include <exception>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <vector>

#include "sdk/common/executor/IExecutor.h"

namespace Vantor::CommonSdk {

// How the futures of a collector ended, in that order.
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

    const FutureCollectorValue<T> value;   // the successes too
};

// Joins futures into one that ends when all of them have: with their values, or with an exception that holds these and all
// errors.
template <class T = void>
class FutureCollector {
public:
    using Value = FutureCollectorValue<T>;

    explicit FutureCollector(IExecutor& executor) : state(std::make_shared<State>(executor.CreateSettableFuture<Value>())) {}

    FutureCollector& Add(const IFuture<T>& future) {
        {
            std::scoped_lock lock(state->mutex);
            if (state->isBuilt) throw std::invalid_argument("Cannot call Add() after Build().");
            ++state->total;
        }
        const auto record = [state = state](const auto&... value) {
            std::scoped_lock lock(state->mutex);
            state->value.Add(value...);
        };
        future.Then(record).Catch([state = state](std::exception_ptr error) {
            std::scoped_lock lock(state->mutex);
            state->value.exceptions.push_back(error);
        });
        future.Finally([state = state] { state->CheckCompleted(); });
        return *this;
    }
    FutureCollector& Add(const std::vector<IFuture<T>>& futures) {
        for (auto& future : futures) Add(future);
        return *this;
    }

    // Nothing can be added from now on.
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

        void CheckCompleted() {
            {
                std::scoped_lock lock(mutex);
                if (!isBuilt || value.CountCompleted() + value.exceptions.size() != total) return;
            }
            if (value.exceptions.empty()) {   // it stays as it is from here on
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
