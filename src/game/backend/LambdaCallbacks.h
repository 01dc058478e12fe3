#pragma once

#include <functional>

#include "engine/core/Json.h"
#include "game/backend/CloudFrontException.h"

namespace Corvex {

using LambdaErrorHandler = std::function<void(const Engine::Json& error)>;   // {"identifier": 903, "message": …}
using LambdaExceptionHandler = std::function<void(const CloudFrontException& exception)>;

template <class T>
struct LambdaResultHandlerOf {
    using Type = std::function<void(const T& result)>;
};
template <>
struct LambdaResultHandlerOf<void> {
    using Type = std::function<void()>;
};

// What the caller of the backend wants to hear: a result, an error that somebody names, or that no answer came that
// makes sense. Exactly one of them is called; each may be left out.
template <class T>
struct LambdaCallbacks {
    LambdaResultHandlerOf<T>::Type onResult;
    LambdaErrorHandler onError;
    LambdaExceptionHandler onException;
};

// What onResult throws that can't read the result: then there was none for this caller.
class LambdaResultError : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

}  // namespace Corvex
