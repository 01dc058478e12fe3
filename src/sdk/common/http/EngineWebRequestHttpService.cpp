#include "sdk/common/http/EngineWebRequestHttpService.h"

#include "engine/core/Enum.h"
#include "engine/platform/WebRequest.h"
#include "sdk/common/executor/ExecutorExtensions.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::CommonSdk {
namespace {

const Logger& log = LoggerManager::GetLogger("Vantor.CommonSdk.Http.Engine.EngineWebRequestHttpService");

// A request in progress. It ends with the response or the timeout, whichever comes first.
struct Exchange {
    std::shared_ptr<const HttpRequest<>> request;
    ISettableFuture<HttpResponse<>> future;
    std::shared_ptr<INetworkState> networkState;
    IFuture<> timer;

    void Debug(const LogText& text) const {
        if (!request->isLoggingDisabled) log.Debug(text, "Request");
    }

    void LogStart(const std::string* body) const {
        const std::string method = Engine::ToName(request->method);
        const std::string& uri = request->uri.GetText();
        Debug([&] {
            return body ? fmt::format("Sending {} of {} bytes to {}", method, body->size(), uri)
                        : fmt::format("Sending {} {}", method, uri);
        });
        if (!request->isLoggingDisabled) log.Trace([&] { return "Request: " + ToText(*request); }, "Request");
    }

    // Runs when the server has answered, or when the network has failed. Passes the response to the caller who waits for `future`.
    void Finish(const Engine::WebRequest& web) {
        if (future.IsDone()) return;   // the request has timed out
        timer.Cancel();
        const auto result = web.GetResult();
        // An error of the protocol is a response, too, for example the status 404. The caller must check the status.
        const bool hasResponse = result == Engine::WebResult::Success || result == Engine::WebResult::ProtocolError;
        if (!hasResponse || web.GetStatus() == 0) {   // the status is 0 if there is no answer
            Debug("Request failed");
            return Fail(HttpServiceException(web.GetError()));
        }
        Debug([&] { return fmt::format("Got response {} from request", web.GetStatus()); });
        HttpResponse<> response;
        response.statusCode = web.GetStatus();
        response.headers.insert(web.GetResponseHeaders().begin(), web.GetResponseHeaders().end());
        response.rawBody = std::make_shared<const std::string>(web.GetResponse());
        response.request = request;
        if (!request->isLoggingDisabled) log.Trace([&] { return "Response: " + ToText(response); }, "Request");
        future.SetValue(std::move(response));
    }

    template <class E>
    void Fail(const E& error) {
        networkState->NetworkFailed(request->uri.GetHost());
        future.SetException(std::make_exception_ptr(error));
    }
};

}  // namespace

// Sends a request to the network. The returned future gets the response, or fails after a timeout. If the server has recently
// failed too often, the request isn't sent, and the future fails at once.
IFuture<HttpResponse<>> EngineWebRequestHttpService::Request(const HttpRequest<>& originalRequest) {
    const bool maySend = originalRequest.ignoreNetworkState || networkState->CheckOnline(originalRequest.uri.GetHost());
    if (!maySend) {
        return ExecutorExtensions::FailedFuture<HttpResponse<>>(
            *executor, std::make_exception_ptr(HttpServiceOfflineException()));
    }
    // Adds the headers and the timeout that apply to all requests.
    const auto request = std::make_shared<const HttpRequest<>>(WithGlobals(originalRequest, *globals));
    // Holds the returned future and the timeout, and exists until the request has ended.
    const auto exchange = std::make_shared<Exchange>(request, executor->CreateSettableFuture<HttpResponse<>>(), networkState);
    const auto body = request->body.Get();
    exchange->LogStart(body.get());

    const auto web = Engine::WebRequest::Make(Engine::ToName(request->method), request->uri.GetText());
    web->headers.insert(request->headers.begin(), request->headers.end());
    if (body) web->body = *body;
    // The timeout and the response both complete `exchange->future`. Only the first of them has an effect.
    exchange->timer = executor->Execute(*request->timeout, [exchange, web] {
        if (exchange->future.IsDone()) return;
        exchange->Debug("Request timed-out");
        exchange->Fail(HttpServiceTimeoutException());
        web->Abort();
    });
    web->Send([exchange](const Engine::WebRequest& done) { exchange->Finish(done); });
    return exchange->future;
}

// Sends a request like EngineWebRequestHttpService, with two differences: responses with an error status have no body, and all
// failures are reported as timeouts.
IFuture<HttpResponse<>> WebClientHttpService::Request(const HttpRequest<>& request) {
    const auto dropBody = [](HttpResponse<> response) {
        if (!response.IsSuccess()) response.rawBody = nullptr;
        return response;
    };
    const auto throwTimeout = [](std::exception_ptr error) -> HttpResponse<> {
        try {
            std::rethrow_exception(error);
        } catch (const HttpServiceTimeoutException&) {
            throw;
        } catch (...) {
            throw HttpServiceTimeoutException();
        }
    };
    return transport.Request(request).Then(dropBody).Catch(throwTimeout);
}

}  // namespace Vantor::CommonSdk
