#include "sdk/common/http/QueuedHttpService.h"

namespace Vantor::CommonSdk {

QueuedHttpService::QueuedHttpService(std::shared_ptr<IHttpService> service, int concurrency)
    : service(std::move(service)), lanes(std::max(concurrency, 0)) {
    if (lanes.empty()) throw std::invalid_argument("concurrency must be at least 1");
}

// Limits how many requests are sent at the same time: requests are distributed to lanes in turn, and each lane sends one after the
// other. An error ends the whole queue of its lane: the requests that wait there fail, too. The next request starts a new queue.
IFuture<HttpResponse<>> QueuedHttpService::Request(const HttpRequest<>& request) {
    Lane& lane = lanes[position];
    position = (position + 1) % lanes.size();

    const auto send = [service = service, request] { return service->Request(request); };
    const auto future = lane.last ? lane.last.Then(send) : send();
    lane.last = future;
    ++lane.requestsSoFar;
    future.Finally([weak = weak_from_this(), &lane, ownNumber = lane.requestsSoFar] {
        const auto self = weak.lock();
        if (!self) return;   // `lane` was destroyed, too
        const bool isLatestRequest = lane.requestsSoFar == ownNumber;
        if (isLatestRequest) lane.last = {};   // the next request needn't wait, and doesn't fail because of this one
    });
    return future;
}

}  // namespace Vantor::CommonSdk
