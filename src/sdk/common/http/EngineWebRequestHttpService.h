#pragma once

#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/http/IHttpService.h"
#include "sdk/common/platform/NetworkState.h"

namespace Vantor::CommonSdk {

// Sends requests to the network with Engine::WebRequest, and enforces their timeouts. Requests to a host that counts as
// offline fail at once.
class EngineWebRequestHttpService : public IHttpService {
public:
    EngineWebRequestHttpService(std::shared_ptr<IExecutor> executor, std::shared_ptr<const HttpGlobals> globals,
                                std::shared_ptr<INetworkState> networkState)
        : executor(std::move(executor)), globals(std::move(globals)), networkState(std::move(networkState)) {}

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override;

private:
    const std::shared_ptr<IExecutor> executor;
    const std::shared_ptr<const HttpGlobals> globals;
    const std::shared_ptr<INetworkState> networkState;
};

// Like EngineWebRequestHttpService, with two differences: only successful responses have a body, and all errors are
// reported as timeouts.
class WebClientHttpService : public IHttpService {
public:
    WebClientHttpService(std::shared_ptr<IExecutor> executor, std::shared_ptr<const HttpGlobals> globals,
                         std::shared_ptr<INetworkState> networkState)
        : transport(std::move(executor), std::move(globals), std::move(networkState)) {}

    IFuture<HttpResponse<>> Request(const HttpRequest<>& request) override;

private:
    EngineWebRequestHttpService transport;
};

}  // namespace Vantor::CommonSdk
