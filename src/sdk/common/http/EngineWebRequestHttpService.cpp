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

    void Finish(const Engine::WebRequest& web) {
        if (future.IsDone()) return;
        timer.Cancel();
        using Engine::WebResult;
        const bool hasResponse = web.GetResult() == WebResult::Success || web.GetResult() == WebResult::ProtocolError;
        if (!hasResponse || web.GetStatus() == 0) {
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

IFuture<HttpResponse<>> EngineWebRequestHttpService::Request(const HttpRequest<>& wanted) {
    if (!wanted.ignoreNetworkState && !networkState->IsOnline(wanted.uri.GetHost())) {
        return ExecutorExtensions::FailedFuture<HttpResponse<>>(
            *executor, std::make_exception_ptr(HttpServiceOfflineException()));
    }
    const auto request = std::make_shared<const HttpRequest<>>(WithGlobals(wanted, *globals));
    const auto exchange = std::make_shared<Exchange>(request, executor->CreateSettableFuture<HttpResponse<>>(), networkState);
    const std::string method = Engine::ToName(request->method);
    const auto body = request->body.Get();
    exchange->Debug([&] {
        const std::string& uri = request->uri.GetText();
        return body ? fmt::format("Sending {} of {} bytes to {}", method, body->size(), uri)
                    : fmt::format("Sending {} {}", method, uri);
    });
    if (!request->isLoggingDisabled) log.Trace([&] { return "Request: " + ToText(*request); });

    const auto web = Engine::WebRequest::Make(method, request->uri.GetText());
    web->headers.insert(request->headers.begin(), request->headers.end());
    if (body) web->body = *body;
    exchange->timer = executor->Execute(*request->timeout, [exchange, web] {
        if (exchange->future.IsDone()) return;
        exchange->Debug("Request timed-out");
        exchange->Fail(HttpServiceTimeoutException());
        web->Abort();
    });
    web->Send([exchange](const Engine::WebRequest& done) { exchange->Finish(done); });
    return exchange->future;
}

IFuture<HttpResponse<>> WebClientHttpService::Request(const HttpRequest<>& request) {
    const auto dropBody = [](HttpResponse<> response) {
        if (!response.IsSuccess()) response.rawBody = nullptr;
        return response;
    };
    return transport.Request(request).Then(dropBody).Catch([](std::exception_ptr error) -> HttpResponse<> {
        try {
            std::rethrow_exception(error);
        } catch (const HttpServiceTimeoutException&) {
            throw;
        } catch (...) {
            throw HttpServiceTimeoutException();
        }
    });
}

}  // namespace Vantor::CommonSdk
