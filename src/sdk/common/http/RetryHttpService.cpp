#include "sdk/common/http/RetryHttpService.h"

namespace Vantor::CommonSdk {

RetryHttpService::RetryHttpService(std::shared_ptr<IHttpService> service, std::shared_ptr<IExecutor> executor,
                                   int maxAttempts, std::chrono::milliseconds retryDelay, bool throwLastException)
    : service(std::move(service)), executor(std::move(executor)), maxAttempts(maxAttempts), retryDelay(retryDelay),
      throwLastException(throwLastException) {
    if (maxAttempts < 1) throw std::invalid_argument("maxAttempts must be at least 1");
}

IFuture<HttpResponse<>> RetryHttpService::Request(const HttpRequest<>& request) {
    const Call call{request, executor->CreateSettableFuture<HttpResponse<>>()};
    Try(call);
    return call.result;
}

// Sends a request once. If the server doesn't respond, or responds with an error of its own (5xx), the request is sent again later.
void RetryHttpService::Try(Call call) {
    ++call.attempts;
    const auto self = shared_from_this();
    const auto response = service->Request(call.request);
    response.Then([self, call](const HttpResponse<>& response) {
        const auto deliver = [call, response] { call.result.SetValue(response); };
        const bool isServerError = response.statusCode >= 500;
        if (!isServerError) return deliver();
        self->TryAgain(call, /*giveUp=*/deliver);
    });
    response.Catch([self, call](std::exception_ptr error) { self->Fail(call, error); });
}

// Runs when an attempt to send a request has ended without a response. If the network has failed, the request is sent again later.
// After any other error, it fails at once.
void RetryHttpService::Fail(const Call& call, const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const HttpServiceException&) {   // the network has failed
        // If this was the last attempt, the caller gets the error itself, or another one that contains it.
        std::exception_ptr finalError = error;
        if (!throwLastException) {
            finalError = std::make_exception_ptr(HttpServiceException("Maximum number of request attempts exceeded!", error));
        }
        TryAgain(call, /*giveUp=*/[call, finalError] { call.result.SetException(finalError); });
    } catch (...) {
        call.result.SetException(
            std::make_exception_ptr(HttpServiceException("An error occured processing a request!", error)));
    }
}

// Repeats the request after a delay. If there are no attempts left, calls `giveUp` instead, which passes the last result to the
// caller. This also happens after the delay. So there is a pause even if the caller then makes the same request again.
void RetryHttpService::TryAgain(Call call, std::function<void()> giveUp) {
    executor->Execute(retryDelay.count(), [self = shared_from_this(), call, giveUp] {
        if (call.attempts < self->maxAttempts) {
            self->Try(call);
        } else {
            giveUp();
        }
    });
}

}  // namespace Vantor::CommonSdk
