#pragma once

#include <chrono>

#include "sdk/common/settings/ServiceSettings.h"
#include "sdk/common/settings/VantorPrefs.h"

namespace Vantor::AuthSdk {

struct AuthPrefs {
    std::chrono::milliseconds retryDelay = std::chrono::seconds(1);
    std::chrono::milliseconds tokenRefreshOffset = std::chrono::minutes(3);   // so long before its end
    int maxAttempts = 5;
    std::chrono::milliseconds timeout = std::chrono::seconds(1);
    bool httpServiceQueue = false;   // requests of other SDKs wait for a login, and don't fail
    int queryPartititionSize = 25;   // ids in one question; the service takes no more
    int queryParallelRequests = 2;
};

class AuthSettings : public CommonSdk::ServiceSettings {
public:
    explicit AuthSettings(std::string sharedSecret)
        : ServiceSettings("auth", "v1"), sharedSecret(std::move(sharedSecret)) {}

    AuthPrefs prefs = CommonSdk::ReadPrefs<AuthPrefs>("auth");
    const std::string sharedSecret;   // signs guests: Base64, and shown nowhere
};

}  // namespace Vantor::AuthSdk
