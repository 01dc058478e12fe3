#pragma once

#include "sdk/common/settings/CommonSettings.h"

namespace Vantor::CommonSdk {

// Base class of the settings of an SDK that has its own web service. If no endpoint is set, it is derived from the id
// and the path of the service.
class ServiceSettings {
public:
    ServiceSettings() = default;
    ServiceSettings(std::string serviceId, std::string servicePath)
        : serviceId(std::move(serviceId)), servicePath(std::move(servicePath)) {}
    virtual ~ServiceSettings() = default;

    virtual const Uri& GetServiceEndpoint();   // throws if there is neither an endpoint nor a service id
    void SetServiceEndpoint(const Uri& newEndpoint) { endpoint = newEndpoint; }

    // Returns "dev", "qa", "stg" or "prd".
    static std::string GetUrlEnvironment(RuntimeEnvironment environment);
    static Uri GenerateServiceUrl(const std::string& serviceId, const std::string& servicePath, const std::string& urlEnvironment,
                                  const std::string& mirexGameId);

    std::shared_ptr<const CommonSettings> commonSettings;   // set by the SDK's injector

private:
    std::string serviceId, servicePath;
    Uri endpoint;
};

}  // namespace Vantor::CommonSdk
