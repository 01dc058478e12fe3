#pragma once

#include <functional>

#include "game/backend/ComposedErrorCode.h"

namespace Corvex {

using LambdaFailureHandler = std::function<void(const ComposedErrorCode& failure)>;

template <class T>
struct LambdaResultHandlerOf {
    using Type = std::function<void(const T& result)>;
};
template <>
struct LambdaResultHandlerOf<void> {
    using Type = std::function<void()>;
};

// The callbacks of a backend call. Exactly one of them is called, unless onResult throws a LambdaResultError. Both may be
// empty.
template <class T>
struct LambdaCallbacks {
    LambdaResultHandlerOf<T>::Type onResult;
    LambdaFailureHandler onFailure;
};

// onResult throws this if it can't read the result. The backend call then counts as failed, and onFailure is called.
class LambdaResultError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

}  // namespace Corvex
