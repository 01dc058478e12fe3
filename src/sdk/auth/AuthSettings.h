#pragma once

#include <chrono>

#include "sdk/common/settings/ServiceSettings.h"
#include "sdk/common/settings/VantorPrefs.h"

namespace Vantor::AuthSdk {

struct AuthPrefs {
    std::chrono::milliseconds retryDelay = std::chrono::seconds(1);
    std::chrono::milliseconds tokenRefreshOffset = std::chrono::minutes(3);   // a token is renewed this long before it expires
    int maxAttempts = 5;
    std::chrono::milliseconds timeout = std::chrono::seconds(1);
    bool httpServiceQueue = false;   // if nobody is logged in, requests wait for a login instead of failing
    // The number of ids per request. The service accepts no more. The name must stay misspelled, because it is also the key
    // in the settings file.
    int queryPartititionSize = 25;
    int queryParallelRequests = 2;
};

class AuthSettings : public CommonSdk::ServiceSettings {
public:
    explicit AuthSettings(std::string sharedSecret)
        : ServiceSettings("auth", "v1"), sharedSecret(std::move(sharedSecret)) {}

    AuthPrefs prefs = CommonSdk::ReadPrefs<AuthPrefs>("auth");
    const std::string sharedSecret;   // in Base64; signs the ids of guests and devices, so never log it
};

}  // namespace Vantor::AuthSdk
