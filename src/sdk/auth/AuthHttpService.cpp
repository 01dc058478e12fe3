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

IFuture<HttpResponse<>> AuthHttpService::Request(const HttpRequest<>& request) {
    const auto auth = authService.lock();
    if (!auth) throw HttpServiceUnauthorizedException();
    const auto sendAgain = [auth, service = service, request](const std::string& token) {
        return SendSigned(*service, request, token).Then([](const HttpResponse<>& response) {
            if (response.statusCode == 401) throw HttpServiceUnauthorizedException();
            return response;
        });
    };
    const auto send = [auth, service = service, request, sendAgain](const std::string& token) {
        return SendSigned(*service, request, token).Then([auth, sendAgain](const HttpResponse<>& response) {
            if (response.statusCode != 401) return ExecutorExtensions::CompletedFuture(*auth->parts.executor, response);
            return auth->Refresh().Then(sendAgain).Catch([auth](std::exception_ptr error) -> HttpResponse<> {
                auth->SetAccessToken("");
                std::rethrow_exception(error);
            });
        });
    };
    return auth->Authenticated(queue).Then([auth] { return auth->GetCurrentToken(); }).Then(send);
}

}  // namespace Vantor::AuthSdk
