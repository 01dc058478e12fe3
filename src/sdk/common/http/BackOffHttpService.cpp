#include "sdk/common/http/BackOffHttpService.h"

#include "sdk/common/executor/ExecutorExtensions.h"

namespace Vantor::CommonSdk {

BackOffHttpService::BackOffHttpService(std::shared_ptr<IHttpService> service, std::shared_ptr<IExecutor> executor,
                                       std::shared_ptr<const ITimeFunctions> timeFunctions,
                                       std::shared_ptr<IBackOff> backoff, std::set<int> responseCodes)
    : service(std::move(service)), executor(std::move(executor)), timeFunctions(std::move(timeFunctions)),
      backoff(std::move(backoff)), responseCodes(responseCodes.empty() ? std::set{503} : std::move(responseCodes)) {}

IFuture<HttpResponse<>> BackOffHttpService::Request(const HttpRequest<>& request) {
    if (GetNow() < backoffTime) {
        return ExecutorExtensions::FailedFuture<HttpResponse<>>(
            *executor, std::make_exception_ptr(HttpServiceOfflineException()));
    }
    return service->Request(request).Then([self = shared_from_this()](const HttpResponse<>& response) {
        if (self->responseCodes.contains(response.statusCode)) {
            self->backoffTime = self->GetNow() + self->backoff->NextBackOff();
            throw HttpServiceOfflineException();
        }
        if (std::exchange(self->backoffTime, 0) != 0) self->backoff->Reset();
        return response;
    });
}

}  // namespace Vantor::CommonSdk
