#pragma once

#include "sdk/auth/AuthService.h"

namespace Vantor::AuthSdk {

// Sends requests with the player's access token. If the server rejects the token, the request is repeated once with a new token.
class AuthHttpService : public CommonSdk::IHttpService {
public:
    // If nobody is logged in, requests fail, or wait for a login if `waitsForLogin` is true.
    AuthHttpService(std::shared_ptr<CommonSdk::IHttpService> service, std::weak_ptr<AuthService> authService, bool waitsForLogin)
        : service(std::move(service)), authService(std::move(authService)), waitsForLogin(waitsForLogin) {}

    CommonSdk::IFuture<CommonSdk::HttpResponse<>> Request(const CommonSdk::HttpRequest<>& request) override;

private:
    using Send = std::function<CommonSdk::IFuture<CommonSdk::HttpResponse<>>(const std::string& token)>;
    static CommonSdk::IFuture<CommonSdk::HttpResponse<>> SendWithNewToken(const std::shared_ptr<AuthService>& auth,
                                                                          const Send& send);

    const std::shared_ptr<CommonSdk::IHttpService> service;
    const std::weak_ptr<AuthService> authService;
    const bool waitsForLogin;
};

}  // namespace Vantor::AuthSdk
