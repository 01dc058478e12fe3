#pragma once

#include <set>

#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/http/BackOff.h"
#include "sdk/common/http/IHttpService.h"

namespace Vantor::CommonSdk {

// If the server answers that it is overloaded, all requests fail for a while with an HttpServiceOfflineException,
// without being sent.
class BackOffHttpService : public IHttpService, public std::enable_shared_from_this<BackOffHttpService> {
public:
    BackOffHttpService(std::shared_ptr<IHttpService> service, std::shared_ptr<IExecutor> executor,
                       std::shared_ptr<IBackOff> backoff, std::set<int> responseCodes = {503});

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override;

private:
    const std::shared_ptr<IHttpService> service;
    const std::shared_ptr<IExecutor> executor;
    const std::shared_ptr<IBackOff> backoff;
    const std::set<int> responseCodes;
    std::int64_t backoffTime = 0;   // no request is sent before this time; 0 after a success
};

}  // namespace Vantor::CommonSdk
