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
    int queryPartitionSize = 25;     // the number of ids per request. The service accepts no more.
    int queryParallelRequests = 2;

    // Says which names the settings have in their file, from which ReadPrefs() reads them.
    template <class Fields>
    void Describe(Fields&& fields) {
        fields("retryDelay", retryDelay);
        fields("tokenRefreshOffset", tokenRefreshOffset);
        fields("maxAttempts", maxAttempts);
        fields("timeout", timeout);
        fields("httpServiceQueue", httpServiceQueue);
        fields("queryPartititionSize", queryPartitionSize);   // misspelt in existing files
        fields("queryParallelRequests", queryParallelRequests);
    }
};

class AuthSettings : public CommonSdk::ServiceSettings {
public:
    explicit AuthSettings(std::string sharedSecret)
        : ServiceSettings("auth", "v1"), sharedSecret(std::move(sharedSecret)) {}

    AuthPrefs prefs = CommonSdk::ReadPrefs<AuthPrefs>("auth");
    const std::string sharedSecret;   // in Base64; signs the ids of guests and devices, so never log it
};

}  // namespace Vantor::AuthSdk
