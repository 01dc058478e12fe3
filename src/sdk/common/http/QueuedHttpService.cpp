#include "sdk/common/http/QueuedHttpService.h"

namespace Vantor::CommonSdk {

QueuedHttpService::QueuedHttpService(std::shared_ptr<IHttpService> service, int concurrency)
    : service(std::move(service)), lanes(std::max(concurrency, 0)) {
    if (lanes.empty()) throw std::invalid_argument("concurrency must be at least 1");
}

// Sends a request, but only a few at the same time. Each request goes to one of several lanes in turn, and is sent when the request
// before it in this lane has succeeded. If that one fails, the requests that wait in the lane get the same error, and aren't sent.
IFuture<HttpResponse<>> QueuedHttpService::Request(const HttpRequest<>& request) {
    Lane& lane = lanes[nextLane];
    nextLane = (nextLane + 1) % lanes.size();

    const auto send = [service = service, request] { return service->Request(request); };
    const auto response = lane.lastResponse ? lane.lastResponse.Then(send) : send();
    lane.lastResponse = response;
    const int ownNumber = ++lane.requestsSoFar;
    response.Finally([weak = weak_from_this(), &lane, ownNumber] {
        const auto self = weak.lock();
        if (!self) return;   // `lane` was destroyed, too
        const bool isLaneFree = lane.requestsSoFar == ownNumber;   // no other request has come after this one
        if (isLaneFree) lane.lastResponse = {};   // so that the next request is sent at once, even if this one has failed
    });
    return response;
}

}  // namespace Vantor::CommonSdk
