#pragma once

#include "sdk/common/executor/IFuture.h"
#include "sdk/common/http/HttpErrors.h"
#include "sdk/common/http/HttpMessages.h"

namespace Vantor::CommonSdk {

// Sends requests. At the bottom of every stack stands a transport; what stands above it wraps another service and adds one
// thing: a cache, more attempts, an order. Each request ends once: with whatever the server answered, or with an
// HttpServiceException.
class IHttpService {
public:
    virtual ~IHttpService() = default;

    virtual IFuture<HttpResponse<>> Request(const HttpRequest<>& request) = 0;
};

}  // namespace Vantor::CommonSdk
