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
    return call.end;
}

void RetryHttpService::Try(Call call) {
    ++call.attempts;
    const auto self = shared_from_this();
    const auto response = service->Request(call.request);
    response.Then([self, call](const HttpResponse<>& response) {
        const auto deliver = [call, response] { call.end.SetValue(response); };
        if (response.statusCode < 500) return deliver();
        self->TryAgain(call, deliver);
    });
    response.Catch([self, call](std::exception_ptr error) { self->Fail(call, error); });
}

void RetryHttpService::Fail(const Call& call, const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const HttpServiceException&) {
        const auto last = throwLastException ? error
                                             : std::make_exception_ptr(HttpServiceException(
                                                   "Maximum number of request attempts exceeded!", error));
        TryAgain(call, [call, last] { call.end.SetException(last); });
    } catch (...) {
        call.end.SetException(
            std::make_exception_ptr(HttpServiceException("An error occured processing a request!", error)));
    }
}

// Repeats the request after a delay. If there are no attempts left, calls `giveUp` after the delay instead.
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
