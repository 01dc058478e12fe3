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

// What can be empty by itself, as pointers and optionals can. Of other types a future may have no value to give.
template <class T>
concept Nullable = std::default_initializable<T> && requires(const T& value) { *value; static_cast<bool>(value); };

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

// The face of a future of any type. It is as cheap to copy as a pointer, and an empty one is no future at all: using it
// throws a NullReferenceException.
class AnyFuture {
public:
    AnyFuture() = default;
    explicit AnyFuture(std::shared_ptr<FutureNode> node) : node(std::move(node)) {}

    explicit operator bool() const { return node != nullptr; }
    bool IsDone() const { return GetNode().IsDone(); }
    std::exception_ptr GetException() const { return GetNode().GetException(); }

    void Cancel() const { GetNode().Cancel(); }   // fails it with a FutureCancelledException, unless it is done
    void Finally(std::function<void()> action) const { GetNode().Finally(std::move(action)); }

protected:
    FutureNode& GetNode() const {
        if (!node) throw NullReferenceException();
        return *node;
    }

    std::shared_ptr<FutureNode> node;
};

// A result that becomes known later. Without a type it only tells that something was done, and every future can be seen so.
//
//     executor->Execute(LoadPlayer)
//         .Then([](const Player& player) { return Send(player); })
//         .Catch([](std::exception_ptr error) { … });
//
// What runs, runs on the thread that completes the future; at once if it is done.
template <class T = void>
class IFuture : public AnyFuture {
public:
    using ValueType = T;

    using AnyFuture::AnyFuture;
    IFuture(const AnyFuture& typed) requires std::is_void_v<T> : AnyFuture(typed) {}

    // Waits for the end, and throws its error. The main thread must not wait for what the executor does: that runs there.
    T Get(int timeoutMs = std::numeric_limits<int>::max()) const;

    // Without waiting. Where there is no value, one that is set from outside throws, and the others give a T().
    T GetValue() const requires(!std::is_void_v<T>);

    // Goes on after a success, with the value if the action takes it. The new future has the action's result, or its end
    // if the action returns a future. An asynchronous action is run by the executor.
    template <class F> auto Then(F action, bool async = false) const;

    // A handler that returns nothing only looks: the new future ends as this one did. One that returns a value or a future
    // replaces the failure. One that does nothing but throw must name its return type, or it only looks.
    template <class TR = void, class F> auto Catch(F handler) const;

private:
    template <class F> IFuture Recover(F handler) const;
};

// A future that its maker completes. Only the first outcome counts.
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
    void Follow(const IFuture<T>& other) const;   // takes over its outcome

    // For the maker alone, who may keep here what works on this future.
    std::any GetData() const { return this->GetNode().GetData(); }
    void SetData(std::any data) const { this->GetNode().SetData(std::move(data)); }
};

// A settable future seen without its type, by who can only ask whether it has a value, and fail it.
class SettableView : public IFuture<> {
public:
    template <class T>
    SettableView(const ISettableFuture<T>& typed) : IFuture<>(typed), hasValue(&HasValue<T>) {}

    bool GetValue() const { return hasValue(GetNode().GetValue()); }   // throws where a number is still missing
    void SetException(std::exception_ptr error) const { GetNode().SetException(std::move(error)); }

private:
    template <class T>
    static bool HasValue(const std::any& value) {
        if constexpr (Nullable<T>) {
            return static_cast<bool>(Unpack<T>(value));
        } else if constexpr (std::is_class_v<T>) {
            return value.has_value();
        } else {
            return Unpack<T>(value), true;
        }
    }

    bool (*hasValue)(const std::any& value);
};

// ---

// Values of classes are pointers, and may be asked for as what they really are.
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

template <class T, class F>
decltype(auto) Continue(F& action, const std::any& value) {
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

template <class T>
template <class F>
auto IFuture<T>::Then(F action, bool async) const {
    using Result = std::remove_cvref_t<decltype(Continue<T>(action, {}))>;

    if constexpr (std::derived_from<Result, AnyFuture>) {
        const ISettableFuture<typename Result::ValueType> result(GetNode().GetExecutor());
        IFuture<>(GetNode().Then([result, action = std::move(action)](const std::any& value) mutable -> std::any {
            result.Follow(Continue<T>(action, value));
            return true;
        }, async)).Catch([result](std::exception_ptr error) { result.SetException(error); });
        return IFuture<typename Result::ValueType>(result);
    } else {
        return IFuture<Result>(GetNode().Then([action = std::move(action)](const std::any& value) mutable -> std::any {
            if constexpr (std::is_void_v<Result>) {
                Continue<T>(action, value);
                return true;
            } else {
                return std::any(std::in_place_type<Result>, Continue<T>(action, value));
            }
        }, async));
    }
}

template <class T>
template <class TR, class F>
auto IFuture<T>::Catch(F handler) const {
    if constexpr (!std::is_void_v<std::invoke_result_t<F&, std::exception_ptr>>) {
        static_assert(std::is_void_v<TR> && !std::is_void_v<T>, "only a typed future can be given another value");
        return Recover(std::move(handler));
    } else if constexpr (std::is_void_v<TR>) {
        const auto succeed = [](const std::any&) -> std::any { return true; };
        return IFuture<>(GetNode().Catch(std::move(handler), succeed, node->IsSettable()));
    } else {
        const auto repeat = [](const std::any& value) {
            return std::any(std::in_place_type<TR>, CastValue<TR>(Unpack<T>(value)));
        };
        return IFuture<TR>(GetNode().Catch(std::move(handler), repeat, true));
    }
}

template <class T>
template <class F>
IFuture<T> IFuture<T>::Recover(F handler) const {
    constexpr bool givesFuture = std::derived_from<std::invoke_result_t<F&, std::exception_ptr>, AnyFuture>;

    const ISettableFuture<T> result(GetNode().GetExecutor());
    const auto succeed = [result](const T& value) -> IFuture<T> {
        result.SetValue(value);
        return result;
    };
    const std::weak_ptr source = node;   // which holds this until it is done
    auto recover = [result, source, handler = std::move(handler)](std::exception_ptr error) mutable {
        const auto failed = source.lock();   // it is there, for this is part of its failure
        try {
            if constexpr (givesFuture) {
                result.Follow(handler(error));
            } else {
                failed->ReplaceException(nullptr);
                result.SetValue(handler(error));
            }
        } catch (...) {
            if (!givesFuture && !failed->IsSettable()) failed->ReplaceException(std::current_exception());
            result.SetException(std::current_exception());
        }
    };
    Then(succeed).Catch(std::move(recover));
    return result;
}

template <class T>
void ISettableFuture<T>::Follow(const IFuture<T>& other) const {
    other.Then([result = *this](const auto&... value) { result.SetValue(value...); })
        .Catch([result = *this](std::exception_ptr error) { result.SetException(error); });
}

}  // namespace Vantor::CommonSdk
