#pragma once

#include <set>

#include "sdk/common/http/IHttpService.h"

namespace Vantor::CommonSdk {

// These functions call `act` if the response has a certain status:
//
//     future = OnStatus(future, 200, 300, [](auto& response) { … });
//     future = OnUnhandledStatus(future, [](auto& response) { … });   // any other status
//
// If a request fails without a response, `act` is never called.
inline constexpr const char* statusHandledKey = "Vantor.CommonSdk.Http.Extensions.HttpFutureExtensions.StatusHandled";

// Calls `act` with the response if `matches` returns true for its status. Also leaves a note for OnUnhandledStatus() in the
// response.
template <class Response, class Test, class Act>
IFuture<Response> OnStatusThat(const IFuture<Response>& future, Test matches, Act act) {
    return future.Then([matches = std::move(matches), act = std::move(act)](Response response) mutable {
        if (matches(response.statusCode)) {
            response.context[statusHandledKey] = true;
            act(std::as_const(response));
        }
        return response;
    });
}

template <class Response, class Act>
IFuture<Response> OnStatus(const IFuture<Response>& future, int status, Act act) {
    return OnStatusThat(future, [status](int code) { return code == status; }, std::move(act));
}
template <class Response, class Act>
IFuture<Response> OnStatus(const IFuture<Response>& future, std::set<int> statuses, Act act) {
    return OnStatusThat(future, [statuses](int code) { return statuses.contains(code); }, std::move(act));
}
template <class Response, class Act>
IFuture<Response> OnStatus(const IFuture<Response>& future, int minStatus, int maxStatus, Act act) {   // maxStatus is exclusive
    return OnStatusThat(future, [=](int code) { return code >= minStatus && code < maxStatus; }, std::move(act));
}

// Calls `act` with the response if its status didn't match in any earlier OnStatus() of this future.
template <class Response, class Act>
IFuture<Response> OnUnhandledStatus(const IFuture<Response>& future, Act act) {
    return future.Then([act = std::move(act)](const Response& response) mutable {
        if (!response.context.contains(statusHandledKey)) act(response);
        return response;
    });
}

}  // namespace Vantor::CommonSdk
