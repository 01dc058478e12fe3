#pragma once

#include <map>
#include <mutex>

#include "engine/core/JsonRecord.h"
#include "engine/scene/Component.h"
#include "sdk/common/executor/INativeExecutor.h"

namespace Vantor::CommonSdk {

// Calls native code. The replies arrive as messages to the SDKs' scene object.
class EngineNativeExecutor : public Engine::Component, public INativeExecutor {
public:
    explicit EngineNativeExecutor(std::shared_ptr<IExecutor> executor) : executor(std::move(executor)) {}

    IFuture<Reply> ExecuteAsync(std::int64_t timeoutMs, const AsyncDelegate& asyncDelegate) override;

    // Parses the reply as JSON.
    template <class T>
    IFuture<T> ExecuteAsync(std::int64_t timeoutMs, const AsyncDelegate& asyncDelegate) {
        return ExecuteAsync(timeoutMs, asyncDelegate).Then([](const Reply& reply) {
            return Engine::FromJson<T>(Engine::Json::parse(reply.value()));
        });
    }

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    bool HasNativeSide() const override { return true; }

private:
    void ReceiveNativeMessage(const std::string& message);

    // Removes a pending request, so that only one caller can complete it. Returns an empty future if the request was
    // already removed.
    ISettableFuture<Reply> Take(const std::string& key);
    void Fail(const std::string& key, const std::exception_ptr& error);

    const std::shared_ptr<IExecutor> executor;

    std::mutex mutex;
    std::map<std::string, ISettableFuture<Reply>> pendingAsyncRequests;   // each future holds its timeout in GetData()
};

}  // namespace Vantor::CommonSdk
