#pragma once

#include <chrono>

#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/http/IHttpService.h"

namespace Vantor::CommonSdk {

// Repeats a request if the server has an error (5xx) or doesn't respond. The caller gets the result of the last attempt.
class RetryHttpService : public IHttpService, public std::enable_shared_from_this<RetryHttpService> {
public:
    // `maxAttempts` includes the first attempt. If `throwLastException` is true, the caller gets the last exception as
    // it is. Otherwise it is wrapped in an HttpServiceException.
    RetryHttpService(std::shared_ptr<IHttpService> service, std::shared_ptr<IExecutor> executor, int maxAttempts,
                     std::chrono::milliseconds retryDelay, bool throwLastException);

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override;

private:
    struct Call {
        HttpRequest<> request;
        ISettableFuture<HttpResponse<>> result;   // what the caller of Request() waits for
        int attempts = 0;
    };
    void Try(Call call);
    void TryAgain(Call call, std::function<void()> giveUp);
    void Fail(const Call& call, const std::exception_ptr& error);

    const std::shared_ptr<IHttpService> service;
    const std::shared_ptr<IExecutor> executor;
    const int maxAttempts;
    const std::chrono::milliseconds retryDelay;
    const bool throwLastException;
};

}  // namespace Vantor::CommonSdk
