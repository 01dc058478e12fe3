#pragma once

#include <vector>

#include "sdk/common/http/IHttpService.h"

namespace Vantor::CommonSdk {

// Limits the number of requests that are in progress at the same time. Requests are assigned to lanes in turn, and each
// lane sends one request after the other. If a request fails, the requests that already wait in its lane fail, too.
class QueuedHttpService : public IHttpService, public std::enable_shared_from_this<QueuedHttpService> {
public:
    QueuedHttpService(std::shared_ptr<IHttpService> service, int concurrency);

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override;

private:
    struct Lane {
        IFuture<HttpResponse<>> lastResponse;   // null if the lane is free
        int requestsSoFar = 0;
    };

    const std::shared_ptr<IHttpService> service;
    std::vector<Lane> lanes;
    std::size_t nextLane = 0;   // index of the lane that gets the next request
};

}  // namespace Vantor::CommonSdk
