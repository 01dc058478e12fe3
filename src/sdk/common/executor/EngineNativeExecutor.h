#pragma once

#include <map>
#include <mutex>

#include "engine/core/JsonRecord.h"
#include "engine/scene/Component.h"
#include "sdk/common/executor/INativeExecutor.h"

namespace Vantor::CommonSdk {

// Pairs calls of the native side with the replies that come back as messages to the SDKs' scene object.
class EngineNativeExecutor : public Engine::Component, public INativeExecutor {
public:
    explicit EngineNativeExecutor(std::shared_ptr<IExecutor> executor) : executor(std::move(executor)) {}

    IFuture<Reply> ExecuteAsync(std::int64_t timeoutMs, const AsyncDelegate& asyncDelegate) override;

    // For replies that are JSON.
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

    // Takes the request off the table: whoever does decides how it ends. It is empty if that has happened already.
    ISettableFuture<Reply> Take(const std::string& key);
    void Fail(const std::string& key, const std::exception_ptr& error);

    const std::shared_ptr<IExecutor> executor;

    std::mutex mutex;
    std::map<std::string, ISettableFuture<Reply>> pendingAsyncRequests;   // their data is what ends the wait
};

}  // namespace Vantor::CommonSdk
