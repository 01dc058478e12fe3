#pragma once

#include "sdk/common/settings/CommonSettings.h"

namespace Vantor::CommonSdk {

// The base of the settings of an SDK that has a service of its own. Its address follows from the service's id and path,
// unless it is set.
class ServiceSettings {
public:
    ServiceSettings() = default;
    ServiceSettings(std::string serviceId, std::string servicePath)
        : serviceId(std::move(serviceId)), servicePath(std::move(servicePath)) {}
    virtual ~ServiceSettings() = default;

    virtual const Uri& GetServiceEndpoint();   // throws if nothing tells it
    void SetServiceEndpoint(const Uri& newEndpoint) { endpoint = newEndpoint; }

    // The environment's word is "dev", "qa", "stg" or "prd".
    static std::string GetWord(RuntimeEnvironment environment);
    static Uri GenerateServiceUrl(const std::string& serviceId, const std::string& servicePath, const std::string& word,
                                  const std::string& mirexGameId);

    std::shared_ptr<const CommonSettings> commonSettings;   // set by the SDK's injector

private:
    std::string serviceId, servicePath;
    Uri endpoint;
};

}  // namespace Vantor::CommonSdk
