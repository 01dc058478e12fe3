#include "sdk/common/executor/EngineNativeExecutor.h"

#include "engine/core/Random.h"
#include "engine/scene/Fields.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Executor.EngineNativeExecutor");

struct NativeMessage {
    std::string key;
    bool isFailure;
    std::string payload;
};

// Removes the first message from the text and returns it. Messages have the form "key:0:payload", or "key:1:payload" if
// a call has failed. The payload ends at the line break. Anything else before the message is skipped.
std::optional<NativeMessage> ReadMessage(std::string_view& text) {
    while (true) {
        const auto end = text.find(':');
        if (end == text.npos) return std::nullopt;
        const auto key = text.substr(0, end);
        text.remove_prefix(end + 1);
        if (key.empty() || !(text.starts_with("0:") || text.starts_with("1:"))) continue;

        const bool isFailure = text.front() == '1';
        const auto payload = text.substr(2, text.find('\n', 2) - 2);
        text.remove_prefix(2 + payload.size());   // callers only use one message, so the line break can stay
        return NativeMessage{std::string(key), isFailure, std::string(payload)};
    }
}

// Returns the message in the text, or an empty optional if there is none, or more than one.
std::optional<NativeMessage> ReadSingleMessage(std::string_view text) {
    auto message = ReadMessage(text);
    if (ReadMessage(text)) return std::nullopt;
    return message;
}

}  // namespace

void EngineNativeExecutor::Describe(Engine::Fields& fields) {
    fields.AddMethod("ReceiveNativeMessage", &EngineNativeExecutor::ReceiveNativeMessage);
}

void EngineNativeExecutor::OnCreate() { GetObject().KeepAcrossScenes(); }

// Starts a call to native code, such as the phone's own libraries. The reply arrives later in ReceiveNativeMessage(), with the same
// random key. If there is none in time, the returned future fails.
IFuture<INativeExecutor::Reply> EngineNativeExecutor::ExecuteAsync(std::int64_t timeoutMs,
                                                                   const AsyncDelegate& asyncDelegate) {
    const auto request = executor->CreateSettableFuture<Reply>();
    const std::string key = Engine::Random::MakeGuid();
    {
        std::scoped_lock lock(mutex);
        const IFuture<> timeout = executor->Execute(timeoutMs, [weak = std::weak_ptr(Engine::Hold(this)), key] {
            const auto self = weak.lock();
            if (self) self->Fail(key, std::make_exception_ptr(NativeExecutorException("The native request timed out!")));
        });
        request.SetData(timeout);   // so that the reply can cancel the timeout
        pendingAsyncRequests.emplace(key, request);
    }
    try {
        asyncDelegate(key);
    } catch (...) {
        Fail(key, std::current_exception());
    }
    return request;
}

// Native code calls this to reply to a request of ExecuteAsync(). The reply contains the key of the request.
void EngineNativeExecutor::ReceiveNativeMessage(const std::string& message) {
    const auto reply = ReadSingleMessage(message);
    if (!reply) return log.Error("Improperly formatted message from native code: " + message);
    const auto request = Take(reply->key);
    if (!request) return log.Warn("Native Function Key " + reply->key + " does not exist!");

    if (reply->isFailure) {
        request.SetException(std::make_exception_ptr(NativeExecutorException(reply->payload)));
    } else {
        request.SetValue(reply->payload);
    }
}

// Removes a request that waits for a reply from native code, so that only the caller can complete it. Returns an empty future if
// the request has already got its reply, or has timed out.
ISettableFuture<INativeExecutor::Reply> EngineNativeExecutor::Take(const std::string& key) {
    ISettableFuture<Reply> request;
    {
        std::scoped_lock lock(mutex);
        const auto found = pendingAsyncRequests.find(key);
        if (found == pendingAsyncRequests.end()) return request;
        request = found->second;
        pendingAsyncRequests.erase(found);
    }
    const auto timeout = std::any_cast<IFuture<>>(request.GetData());
    timeout.Cancel();
    return request;
}

void EngineNativeExecutor::Fail(const std::string& key, const std::exception_ptr& error) {
    if (const auto request = Take(key)) request.SetException(error);
}

}  // namespace Vantor::CommonSdk
