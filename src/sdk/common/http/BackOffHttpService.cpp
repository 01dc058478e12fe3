#include "sdk/common/http/BackOffHttpService.h"

#include "sdk/common/executor/ExecutorExtensions.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {

BackOffHttpService::BackOffHttpService(std::shared_ptr<IHttpService> service, std::shared_ptr<IExecutor> executor,
                                       std::shared_ptr<IBackOff> backoff, std::set<int> responseCodes)
    : service(std::move(service)), executor(std::move(executor)), backoff(std::move(backoff)),
      responseCodes(responseCodes.empty() ? std::set{503} : std::move(responseCodes)) {}

// Sends a request, unless the server has recently said that it is overloaded. Then all requests fail for a while without being
// sent.
IFuture<HttpResponse<>> BackOffHttpService::Request(const HttpRequest<>& request) {
    if (GetRunningTimeMillis() < backoffTime) {
        return ExecutorExtensions::FailedFuture<HttpResponse<>>(
            *executor, std::make_exception_ptr(HttpServiceOfflineException()));
    }
    return service->Request(request).Then([self = shared_from_this()](const HttpResponse<>& response) {
        const bool isOverloaded = self->responseCodes.contains(response.statusCode);
        if (isOverloaded) {
            self->backoffTime = GetRunningTimeMillis() + self->backoff->NextBackOff();
            throw HttpServiceOfflineException();
        }
        if (self->backoffTime != 0) {   // the server has recovered
            self->backoffTime = 0;
            self->backoff->Reset();
        }
        return response;
    });
}

}  // namespace Vantor::CommonSdk
