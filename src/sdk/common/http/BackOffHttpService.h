#pragma once

#include <set>

#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/http/BackOff.h"
#include "sdk/common/http/IHttpService.h"
#include "sdk/common/platform/TimeFunctions.h"

namespace Vantor::CommonSdk {

// Leaves a server alone for a while when it says that it has too much to do. Until then every request is refused, as if
// the network were down.
class BackOffHttpService : public IHttpService, public std::enable_shared_from_this<BackOffHttpService> {
public:
    BackOffHttpService(std::shared_ptr<IHttpService> service, std::shared_ptr<IExecutor> executor,
                       std::shared_ptr<const ITimeFunctions> timeFunctions, std::shared_ptr<IBackOff> backoff,
                       std::set<int> responseCodes = {503});

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override;

private:
    std::int64_t GetNow() { return time.Follow(timeFunctions->GetCurrentTimeMillis()); }

    const std::shared_ptr<IHttpService> service;
    const std::shared_ptr<IExecutor> executor;
    const std::shared_ptr<const ITimeFunctions> timeFunctions;
    const std::shared_ptr<IBackOff> backoff;
    const std::set<int> responseCodes;
    ForwardTime time;
    std::int64_t backoffTime = 0;   // until when; 0 if the last answer was a good one
};

}  // namespace Vantor::CommonSdk
