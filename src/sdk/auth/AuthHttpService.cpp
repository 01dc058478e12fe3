#include "sdk/auth/AuthHttpService.h"

#include "sdk/common/executor/ExecutorExtensions.h"

namespace Vantor::AuthSdk {
namespace {

using namespace CommonSdk;

IFuture<HttpResponse<>> SendSigned(IHttpService& service, HttpRequest<> request, const std::string& token) {
    request.headers["Authorization"] = "Bearer " + token;
    return service.Request(request);
}

}  // namespace

// Sends a request to a server that must know who the player is. The request contains the player's access token, which proves that.
// Such a token is only valid for some time. If the server rejects it, the request is sent once more with a new token.
IFuture<HttpResponse<>> AuthHttpService::Request(const HttpRequest<>& request) {
    const auto auth = authService.lock();
    if (!auth) throw HttpServiceUnauthorizedException();
    const auto send = [service = service, request](const std::string& token) { return SendSigned(*service, request, token); };
    const auto sendAgainIfRejected = [auth, send](const HttpResponse<>& response) {
        const bool isTokenRejected = response.statusCode == 401;
        if (isTokenRejected) return SendWithNewToken(auth, send);
        return ExecutorExtensions::CompletedFuture(*auth->parts.executor, response);
    };
    return auth->Authenticated(waitsForLogin)   // if nobody is logged in, waits for a login, or fails
        .Then([auth] { return auth->GetCurrentToken(); })
        .Then(send)
        .Then(sendAgainIfRejected);
}

// Called if a server has rejected the player's access token. Gets a new token, and sends the same request with it. If that fails,
// the player is logged out, and the game logs them in again.
IFuture<HttpResponse<>> AuthHttpService::SendWithNewToken(const std::shared_ptr<AuthService>& auth, const Send& send) {
    const auto failIfRejected = [](const HttpResponse<>& response) {
        if (response.statusCode == 401) throw HttpServiceUnauthorizedException();
        return response;
    };
    const auto logOut = [auth](std::exception_ptr error) -> HttpResponse<> {
        auth->SetAccessToken("");
        std::rethrow_exception(error);
    };
    return auth->Refresh().Then(send).Then(failIfRejected).Catch(logOut);
}

}  // namespace Vantor::AuthSdk
