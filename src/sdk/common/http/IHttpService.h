#pragma once

#include "sdk/common/executor/IFuture.h"
#include "sdk/common/http/HttpErrors.h"
#include "sdk/common/http/HttpMessages.h"

namespace Vantor::CommonSdk {

// Sends HTTP requests. Most implementations wrap another service and add one feature, such as a cache or retries. Only
// the innermost service accesses the network.
//
// Each future ends with a response of any status, or with an HttpServiceException.
class IHttpService {
public:
    virtual ~IHttpService() = default;

    virtual IFuture<HttpResponse<>> Request(const HttpRequest<>& request) = 0;
};

}  // namespace Vantor::CommonSdk
