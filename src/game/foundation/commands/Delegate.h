#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <functional>
#include <type_traits>
#include <utility>

namespace CommandLibrary {

template <class Signature>
class Delegate;

// Like std::function, but copies share the same callable. So if a lambda has state, all copies see the same state. The
// callable is never moved. Therefore a coroutine can use the captures of the lambda that started it.
template <class Result, class... Args>
class Delegate<Result(Args...)> {
public:
    Delegate() = default;
    Delegate(std::nullptr_t) {}
    template <class F>
        requires(!std::derived_from<F, Delegate> && std::is_invocable_r_v<Result, F&, Args...>)
    Delegate(F function) {
        if (IsPresent(function)) callable = new Function<F>(std::move(function));
    }

    Delegate(const Delegate& other) : callable(other.callable) {
        if (callable) ++callable->holders;
    }
    Delegate(Delegate&& other) noexcept : callable(std::exchange(other.callable, nullptr)) {}
    Delegate& operator=(Delegate other) noexcept {
        std::swap(callable, other.callable);
        return *this;
    }
    ~Delegate() {
        if (callable && --callable->holders == 0) delete callable;
    }

    Result operator()(Args... args) const {
        if (!callable) throw std::bad_function_call();
        return callable->Call(static_cast<Args&&>(args)...);
    }

    explicit operator bool() const { return callable != nullptr; }
    bool operator==(const Delegate&) const = default;   // true if both share the same callable

private:
    struct Callable {
        std::atomic<int> holders = 1;

        virtual ~Callable() = default;
        virtual Result Call(Args&&... args) = 0;
    };

    template <class F>
    struct Function final : Callable {
        F function;

        explicit Function(F&& function) : function(std::move(function)) {}
        Result Call(Args&&... args) override { return static_cast<Result>(function(static_cast<Args&&>(args)...)); }
    };

    // Returns false for null pointers and empty std::functions. A delegate that is created from one of them is empty.
    template <class F>
    static bool IsPresent(const F& function) {
        if constexpr (std::is_pointer_v<F> || requires { function.operator bool(); }) {
            return static_cast<bool>(function);
        } else {
            return true;
        }
    }

    Callable* callable = nullptr;
};

}  // namespace CommandLibrary
