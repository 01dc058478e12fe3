#pragma once

#include <vector>

#include "sdk/common/http/IHttpService.h"

namespace Vantor::CommonSdk {

// Deals requests out to a few lanes in turn, and sends those of one lane one after the other. One that fails takes those
// that already wait behind it along.
class QueuedHttpService : public IHttpService, public std::enable_shared_from_this<QueuedHttpService> {
public:
    QueuedHttpService(std::shared_ptr<IHttpService> service, int concurrency);

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override;

private:
    struct Lane {
        IFuture<HttpResponse<>> last;   // none if it is free
        int count = 0;                  // of all requests that it ever had
    };

    const std::shared_ptr<IHttpService> service;
    std::vector<Lane> lanes;
    std::size_t position = 0;   // of the lane whose turn it is
};

}  // namespace Vantor::CommonSdk
