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

// Sends a request with the player's access token. If the server rejects the token, gets a new token and sends the request once
// more. If that fails for any reason, the player is logged out, and the game logs them in again. If nobody is logged in, the
// request fails, or waits for a login if `waitsForLogin` is true.
IFuture<HttpResponse<>> AuthHttpService::Request(const HttpRequest<>& request) {
    const auto auth = authService.lock();
    if (!auth) throw HttpServiceUnauthorizedException();
    // The last line of this function starts with the current token. The new token is only requested if the server rejects that.
    const auto sendWithNewToken = [service = service, request](const std::string& token) {
        return SendSigned(*service, request, token).Then([](const HttpResponse<>& response) {
            if (response.statusCode == 401) throw HttpServiceUnauthorizedException();
            return response;
        });
    };
    const auto sendWithCurrentToken = [auth, service = service, request, sendWithNewToken](const std::string& token) {
        return SendSigned(*service, request, token).Then([auth, sendWithNewToken](const HttpResponse<>& response) {
            if (response.statusCode != 401) return ExecutorExtensions::CompletedFuture(*auth->parts.executor, response);
            const auto logOut = [auth](std::exception_ptr error) -> HttpResponse<> {
                auth->SetAccessToken("");
                std::rethrow_exception(error);
            };
            return auth->Refresh().Then(sendWithNewToken).Catch(logOut);
        });
    };
    return auth->Authenticated(waitsForLogin).Then([auth] { return auth->GetCurrentToken(); }).Then(sendWithCurrentToken);
}

}  // namespace Vantor::AuthSdk
