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

// Calls the native side of the program, where there is one.
class INativeExecutor {
public:
    using Reply = std::optional<std::string>;
    using AsyncDelegate = std::function<void(const std::string& key)>;

    virtual ~INativeExecutor() = default;

    // The delegate starts the native call and passes on the key, which the reply must bear.
    virtual IFuture<Reply> ExecuteAsync(std::int64_t timeoutMs, const AsyncDelegate& asyncDelegate) = 0;

    // Calls at once; without a native side, not at all.
    template <class F>
    std::invoke_result_t<F&> Execute(F call) {
        if (HasNativeSide()) return call();
        return std::invoke_result_t<F&>();
    }

protected:
    virtual bool HasNativeSide() const = 0;
};

// Stands by where there is no native side: every request is answered at once, with nothing.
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
