#include "sdk/common/http/QueuedHttpService.h"

namespace Vantor::CommonSdk {

QueuedHttpService::QueuedHttpService(std::shared_ptr<IHttpService> service, int concurrency)
    : service(std::move(service)), lanes(std::max(concurrency, 0)) {
    if (lanes.empty()) throw std::invalid_argument("concurrency must be at least 1");
}

IFuture<HttpResponse<>> QueuedHttpService::Request(const HttpRequest<>& request) {
    Lane& lane = lanes[position];
    position = (position + 1) % lanes.size();

    const auto send = [service = service, request] { return service->Request(request); };
    const auto future = lane.last ? lane.last.Then(send) : send();
    lane.last = future;
    future.Finally([waiting = weak_from_this(), &lane, number = ++lane.count] {
        const auto self = waiting.lock();
        if (self && lane.count == number) lane.last = {};
    });
    return future;
}

}  // namespace Vantor::CommonSdk
