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

// What the caller of the backend wants to hear: a result, or why there is none. Exactly one of them is called; each may be
// left out.
template <class T>
struct LambdaCallbacks {
    LambdaResultHandlerOf<T>::Type onResult;
    LambdaFailureHandler onFailure;
};

// What onResult throws that can't read the result: then there was none for this caller.
class LambdaResultError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

}  // namespace Corvex
