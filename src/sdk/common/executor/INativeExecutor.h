#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>

#include "sdk/common/executor/ExecutorExtensions.h"

namespace Vantor::CommonSdk {

class NativeExecutorException : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

// Calls the native code of the platform, if there is any.
class INativeExecutor {
public:
    using Reply = std::optional<std::string>;
    using AsyncDelegate = std::function<void(const std::string& key)>;

    virtual ~INativeExecutor() = default;

    // `asyncDelegate` starts a native call and passes `key` on to it. The reply must contain the same key.
    virtual IFuture<Reply> ExecuteAsync(std::int64_t timeoutMs, const AsyncDelegate& asyncDelegate) = 0;

    // Returns the result of `call`. On platforms without native code, returns a default value without calling it.
    template <class F>
    std::invoke_result_t<F&> Execute(F call) {
        if (HasNativeSide()) return call();
        return std::invoke_result_t<F&>();
    }

protected:
    virtual bool HasNativeSide() const = 0;
};

// For platforms without native code: every request succeeds at once with an empty reply.
class NativeExecutor : public INativeExecutor {
public:
    explicit NativeExecutor(std::shared_ptr<IExecutor> executor) : executor(std::move(executor)) {}

    IFuture<Reply> ExecuteAsync(std::int64_t, const AsyncDelegate&) override {
        return ExecutorExtensions::CompletedFuture(*executor, Reply());
    }

protected:
    bool HasNativeSide() const override { return false; }

private:
    const std::shared_ptr<IExecutor> executor;
};

}  // namespace Vantor::CommonSdk
