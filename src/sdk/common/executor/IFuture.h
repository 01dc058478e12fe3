#pragma once

#include <any>
#include <concepts>
#include <exception>
#include <functional>
#include <limits>
#include <memory>
#include <type_traits>

#include "sdk/common/executor/Errors.h"
#include "sdk/common/executor/FutureNode.h"

namespace Vantor::CommonSdk {

template <class T> class IFuture;
template <class T> class ISettableFuture;

// Types that can be empty, such as pointers and std::optional. If a future has no value, Unpack() returns an empty
// object for these types, and throws for all others.
template <class T>
concept Nullable = std::default_initializable<T> && requires(const T& value) { *value; static_cast<bool>(value); };

// Returns the value of a future, which is stored as std::any. There is no value if the future has failed or isn't done yet. In this
// case, the result is null if T is a pointer, and empty if T is a std::optional. Other types can't be empty, so this throws.
template <class T>
const T& Unpack(const std::any& value) {
    if (value.has_value()) return *std::any_cast<T>(&value);
    if constexpr (Nullable<T>) {
        static const T nothing{};
        return nothing;
    } else {
        throw NullReferenceException();
    }
}

template <class F, class T>
concept TakesValue = !std::is_void_v<T> && std::invocable<F&, const T&>;

// A handle to a future of any type. It is as cheap to copy as a pointer. Using an empty handle throws a NullReferenceException.
class AnyFuture {
public:
    AnyFuture() = default;
    explicit AnyFuture(std::shared_ptr<FutureNode> node) : node(std::move(node)) {}

    explicit operator bool() const { return node != nullptr; }
    bool IsDone() const { return GetNode().IsDone(); }
    std::exception_ptr GetException() const { return GetNode().GetException(); }

    void Cancel() const { GetNode().Cancel(); }   // fails the future with a FutureCancelledException, unless it is done
    void Finally(std::function<void()> action) const { GetNode().Finally(std::move(action)); }

protected:
    FutureNode& GetNode() const {
        if (!node) throw NullReferenceException();
        return *node;
    }

    std::shared_ptr<FutureNode> node;
};

// The result of an asynchronous operation. An IFuture<> has no value and only tells when the operation has ended.
// Futures of any type can be converted to IFuture<>.
//
//     executor->Execute(LoadPlayer)
//         .Then([](const Player& player) { return Send(player); })
//         .Catch([](std::exception_ptr error) { … });
//
// Callbacks run on the thread that completes the future. If the future is already done, they run at once.
template <class T = void>
class IFuture : public AnyFuture {
public:
    using ValueType = T;

    using AnyFuture::AnyFuture;
    IFuture(const AnyFuture& typed) requires std::is_void_v<T> : AnyFuture(typed) {}

    // Waits until the future is done, and returns its value or throws its error. Don't call this on the main thread if
    // the future is completed by the executor. The executor runs on the main thread, too, so the wait would never end.
    T Get(int timeoutMs = std::numeric_limits<int>::max()) const;

    // Returns the value without waiting. If there is no value, returns T(). But an ISettableFuture then throws a
    // NullReferenceException, unless T is Nullable.
    T GetValue() const requires(!std::is_void_v<T>);

    // Calls `action` if this future succeeds, with the value if the action takes one. The returned future has the
    // result of the action. If the action returns a future itself, the returned future takes over its result. If
    // `async` is true, the action runs on the executor.
    template <class F> auto Then(F action, bool async = false) const;

    // Calls `handler` if this future fails. If the handler returns a value or a future, the returned future gets that
    // instead of the error. If the handler returns nothing, the returned future ends like this one. A lambda that only
    // throws must declare a return type. Otherwise it counts as returning nothing.
    template <class TR = void, class F> auto Catch(F handler) const;

private:
    template <class TR, class F> IFuture<TR> ThenFollow(F action, bool async) const;
    template <class TR, class F> IFuture<TR> ThenStore(F action, bool async) const;
    template <class F> IFuture Recover(F handler) const;
};

// A future that is completed with SetValue() or SetException(). If it is already done, these functions do nothing.
template <class T = void>
class ISettableFuture : public IFuture<T> {
public:
    using Stored = std::conditional_t<std::is_void_v<T>, bool, T>;

    ISettableFuture() = default;
    explicit ISettableFuture(const std::weak_ptr<IExecutor>& executor)
        : IFuture<T>(std::make_shared<FutureNode>(FutureNode::Kind::Settable, executor)) {}

    Stored GetValue() const { return Unpack<Stored>(this->GetNode().GetValue()); }
    void SetValue(Stored value) const { this->GetNode().SetValue(std::any(std::in_place_type<Stored>, std::move(value))); }
    void SetValue() const requires std::is_void_v<T> { SetValue(true); }
    void SetException(std::exception_ptr error) const { this->GetNode().SetException(std::move(error)); }
    void Follow(const IFuture<T>& other) const;   // completes this future like `other`

    // Any data that the creator of this future needs, for example the timer of its timeout.
    std::any GetData() const { return this->GetNode().GetData(); }
    void SetData(std::any data) const { this->GetNode().SetData(std::move(data)); }
};

// A view of an ISettableFuture of any type. It can only tell whether there is a value, and set an exception.
class SettableView : public IFuture<> {
public:
    template <class T>
    SettableView(const ISettableFuture<T>& typed) : IFuture<>(typed), contains(&Contains<T>) {}

    // Returns true if the future has a value. For futures of numbers, throws a NullReferenceException instead of returning false.
    bool HasValue() const { return contains(GetNode().GetValue()); }
    void SetException(std::exception_ptr error) const { GetNode().SetException(std::move(error)); }

private:
    // Tells whether a future has a value of the type T. `value` is what the future has stored, which is nothing until it succeeds.
    // If T is a number and there is no value, throws a NullReferenceException instead of returning false.
    template <class T>
    static bool Contains(const std::any& value) {
        if constexpr (Nullable<T>) {   // a pointer or a std::optional; null doesn't count as a value
            return static_cast<bool>(Unpack<T>(value));
        } else if constexpr (std::is_class_v<T>) {
            return value.has_value();
        } else {   // a number
            Unpack<T>(value);   // throws if there is no value
            return true;
        }
    }

    bool (*contains)(const std::any& value);
};

// --- Implementation

// Converts a pointer to the class that the caller expects. Throws an InvalidCastException if the object has another type.
template <class TR, class T>
TR CastValue(const T& value) {
    if constexpr (std::same_as<TR, T>) {
        return value;
    } else {
        auto cast = std::dynamic_pointer_cast<typename TR::element_type>(value);
        if (value && !cast) throw InvalidCastException();
        return cast;
    }
}

// Calls an action that was passed to Then(), with the value of the future if the action takes one.
template <class T, class F>
decltype(auto) CallWithValue(F& action, const std::any& value) {
    if constexpr (TakesValue<F, T>) {
        return action(Unpack<T>(value));
    } else {
        return action();
    }
}

template <class T>
T IFuture<T>::Get(int timeoutMs) const {
    const std::any& value = GetNode().Wait(timeoutMs);
    if constexpr (!std::is_void_v<T>) return Unpack<T>(value);
}

template <class T>
T IFuture<T>::GetValue() const requires(!std::is_void_v<T>) {
    const std::any& value = GetNode().GetValue();
    return value.has_value() || node->IsSettable() ? Unpack<T>(value) : T();
}

// Calls `action` when this future has succeeded. The returned future has the result of the action. If the action returns a future
// itself, the returned future ends like that one. If `async` is true, the action runs on the executor.
template <class T>
template <class F>
auto IFuture<T>::Then(F action, bool async) const {
    using Result = std::remove_cvref_t<decltype(CallWithValue<T>(action, {}))>;
    constexpr bool returnsFuture = std::derived_from<Result, AnyFuture>;
    if constexpr (returnsFuture) {
        return ThenFollow<typename Result::ValueType>(std::move(action), async);
    } else {
        return ThenStore<Result>(std::move(action), async);
    }
}

// Does the work of Then() for an action that returns a future itself. The caller needs a future now, but the future of the action
// doesn't exist yet. So this function returns another one (`result`), which later ends like that of the action.
template <class T>
template <class TR, class F>
IFuture<TR> IFuture<T>::ThenFollow(F action, bool async) const {
    const ISettableFuture<TR> result(GetNode().GetExecutor());
    auto followAction = [result, action = std::move(action)](const std::any& value) mutable -> std::any {
        result.Follow(CallWithValue<T>(action, value));
        return true;   // futures without a value store `true`
    };
    const IFuture<> actionCalled(GetNode().Then(std::move(followAction), async));
    // If this future fails, or if the action throws, there is no future of the action. Then `result` gets the error here.
    actionCalled.Catch([result](std::exception_ptr error) { result.SetException(error); });
    return IFuture<TR>(result);
}

// Does the work of Then() for an action that returns a value of the type TR, or nothing if TR is void.
template <class T>
template <class TR, class F>
IFuture<TR> IFuture<T>::ThenStore(F action, bool async) const {
    // FutureNode works for futures of all types, so it stores each value as std::any.
    auto storeResult = [action = std::move(action)](const std::any& value) mutable -> std::any {
        if constexpr (std::is_void_v<TR>) {
            CallWithValue<T>(action, value);
            return true;   // futures without a value store `true`
        } else {
            return std::any(std::in_place_type<TR>, CallWithValue<T>(action, value));
        }
    };
    return IFuture<TR>(GetNode().Then(std::move(storeResult), async));
}

// Calls `handler` when this future has failed. The returned future has one of three types:
// - If the handler returns a value, the returned future gets this value instead of the error.
// - If it returns nothing, the future that Catch(handler) returns has no value, and only tells when this one has ended.
// - If it returns nothing, the future that Catch<TR>(handler) returns has the value of this one, converted to the type TR.
template <class T>
template <class TR, class F>
auto IFuture<T>::Catch(F handler) const {
    constexpr bool returnsValue = !std::is_void_v<std::invoke_result_t<F&, std::exception_ptr>>;
    if constexpr (returnsValue) {
        static_assert(std::is_void_v<TR> && !std::is_void_v<T>, "only a typed future can be given another value");
        return Recover(std::move(handler));
    } else if constexpr (std::is_void_v<TR>) {
        const auto dropValue = [](const std::any&) -> std::any { return true; };   // futures without a value store `true`
        // `replacesError` only matters if this future has already failed, and the handler throws. An ISettableFuture then gets the
        // new error instead of the old one. Other futures keep the old one.
        const bool replacesError = GetNode().IsSettable();
        return IFuture<>(GetNode().Catch(std::move(handler), dropValue, replacesError));
    } else {
        const auto convertValue = [](const std::any& value) {
            return std::any(std::in_place_type<TR>, CastValue<TR>(Unpack<T>(value)));
        };
        return IFuture<TR>(GetNode().Catch(std::move(handler), convertValue, /*replacesError=*/true));
    }
}

// Returns a future with the value of this one. If this one fails, `handler` provides another value, or a future of one. If the
// handler throws, the returned future fails.
template <class T>
template <class F>
IFuture<T> IFuture<T>::Recover(F handler) const {
    const ISettableFuture<T> result(GetNode().GetExecutor());
    const auto succeed = [result](const T& value) -> IFuture<T> {
        result.SetValue(value);
        return result;
    };
    constexpr bool returnsFuture = std::derived_from<std::invoke_result_t<F&, std::exception_ptr>, AnyFuture>;
    if constexpr (returnsFuture) {   // this future keeps its error
        Then(succeed).Catch([result, handler = std::move(handler)](std::exception_ptr error) mutable {
            try {
                result.Follow(handler(error));
            } catch (...) {
                result.SetException(std::current_exception());
            }
        });
    } else {
        // This future (`failed`) loses its error, so that callbacks that are added later run as after a success. If the handler
        // throws, this future gets the new error. Only an ISettableFuture stays without an error.
        const std::weak_ptr source = node;   // weak, because the future owns the lambda below until it is done
        Then(succeed).Catch([result, source, handler = std::move(handler)](std::exception_ptr error) mutable {
            const auto failed = source.lock();   // never null, because the future calls this lambda itself
            failed->ReplaceException(nullptr);
            try {
                result.SetValue(handler(error));
            } catch (...) {
                if (!failed->IsSettable()) failed->ReplaceException(std::current_exception());
                result.SetException(std::current_exception());
            }
        });
    }
    return result;
}

template <class T>
void ISettableFuture<T>::Follow(const IFuture<T>& other) const {
    other.Then([result = *this](const auto&... value) { result.SetValue(value...); })
        .Catch([result = *this](std::exception_ptr error) { result.SetException(error); });
}

}  // namespace Vantor::CommonSdk
