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

// Native code, such as the phone's own libraries, replies to calls with messages. They have the form "key:0:payload", or
// "key:1:payload" if a call has failed. The payload ends at the end of the line. This function removes the first message from the
// text and returns it. Anything else before the message is skipped.
std::optional<NativeMessage> ReadMessage(std::string_view& text) {
    while (true) {
        const auto colon = text.find(':');
        if (colon == text.npos) return std::nullopt;
        const auto key = text.substr(0, colon);
        text.remove_prefix(colon + 1);
        const bool hasStatus = text.starts_with("0:") || text.starts_with("1:");
        if (key.empty() || !hasStatus) continue;   // this isn't a message, so look for one behind it

        const bool isFailure = text.front() == '1';
        text.remove_prefix(2);   // the status and its colon
        const auto payload = text.substr(0, text.find('\n'));
        // The line break stays, and becomes part of the next key. This does no harm, because that key is never used: a text with
        // several messages counts as invalid.
        text.remove_prefix(payload.size());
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

// Calls native code, such as the phone's own libraries, which will reply later. `asyncDelegate` makes the call, and gives a random
// key to the native code. The reply contains the same key. When it arrives, ReceiveNativeMessage() passes it to the returned
// future. If there is no reply in time, the future fails.
IFuture<INativeExecutor::Reply> EngineNativeExecutor::ExecuteAsync(std::int64_t timeoutMs,
                                                                   const AsyncDelegate& asyncDelegate) {
    const auto request = executor->CreateSettableFuture<Reply>();
    const std::string key = Engine::Random::MakeGuid();
    const auto failLate = [weak = std::weak_ptr(Engine::Hold(this)), key] {
        const auto self = weak.lock();
        if (self) self->Fail(key, std::make_exception_ptr(NativeExecutorException("The native request timed out!")));
    };
    {
        std::scoped_lock lock(mutex);   // even a very short timeout can't end before the request is in the list
        const IFuture<> timeout = executor->Execute(timeoutMs, failLate);
        request.SetData(timeout);   // when the reply arrives, this timeout is cancelled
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

// Called when a request to native code gets its reply, or fails, for example after a timeout. Removes the request from the list and
// returns it, so that the caller can complete it. Returns an empty future if the request isn't in the list any more, because it is
// already complete.
ISettableFuture<INativeExecutor::Reply> EngineNativeExecutor::Take(const std::string& key) {
    ISettableFuture<Reply> request;
    {
        std::scoped_lock lock(mutex);
        const auto found = pendingAsyncRequests.find(key);
        if (found == pendingAsyncRequests.end()) return request;
        request = found->second;
        pendingAsyncRequests.erase(found);
    }
    const auto timeout = std::any_cast<IFuture<>>(request.GetData());   // ExecuteAsync() has stored it there
    timeout.Cancel();
    return request;
}

void EngineNativeExecutor::Fail(const std::string& key, const std::exception_ptr& error) {
    if (const auto request = Take(key)) request.SetException(error);
}

}  // namespace Vantor::CommonSdk
