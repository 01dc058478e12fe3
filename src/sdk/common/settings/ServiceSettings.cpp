#include "sdk/common/settings/ServiceSettings.h"

#include <stdexcept>

#include "sdk/common/settings/ServiceHosts.h"

namespace Vantor::CommonSdk {

// Returns the address of the SDK's web service. The first call derives it from the environment, unless the game has set an address.
const Uri& ServiceSettings::GetServiceEndpoint() {
    if (!endpoint.IsEmpty()) return endpoint;
    if (serviceId.empty() || !commonSettings) {
        throw std::invalid_argument(
            "ServiceEndpoint must be used with constructor that supports serviceId and servicePath");
    }
    const bool isProduction = commonSettings->runtimeEnvironment == RuntimeEnvironment::Production;
    std::string urlEnvironment = commonSettings->serviceUrlEnvironment;
    if (urlEnvironment.empty()) {   // all environments except production use the staging servers
        urlEnvironment = GetUrlEnvironment(isProduction ? RuntimeEnvironment::Production : RuntimeEnvironment::Staging);
    }
    endpoint = GenerateServiceUrl(serviceId, servicePath, urlEnvironment, commonSettings->mirexGameId);
    return endpoint;
}

// Returns the name of an environment in the addresses of the services.
std::string ServiceSettings::GetUrlEnvironment(RuntimeEnvironment environment) {
    switch (environment) {
        case RuntimeEnvironment::Development: return "dev";
        case RuntimeEnvironment::Qa1: return "qa";
        case RuntimeEnvironment::Staging: return "stg";
        case RuntimeEnvironment::Production: return "prd";
    }
    return {};
}

// Returns the address of a service, for example "https://auth-GAME-prd.DOMAIN/v1". In the addresses of some services, the
// environment ("prd") comes first.
Uri ServiceSettings::GenerateServiceUrl(const std::string& serviceId, const std::string& servicePath,
                                        const std::string& urlEnvironment, const std::string& mirexGameId) {
    const ServiceHosts& hosts = ServiceHosts::Get();
    const bool isContent = serviceId == "config";   // this service is on the content delivery network
    const bool beginsWithEnvironment = isContent || serviceId == "gem" || serviceId == "crm";
    const std::string host = beginsWithEnvironment ? fmt::format("{}-{}-{}", urlEnvironment, serviceId, mirexGameId)
                                                   : fmt::format("{}-{}-{}", serviceId, mirexGameId, urlEnvironment);
    return fmt::format("https://{}.{}/{}", host, isContent ? hosts.contentDomain : hosts.serviceDomain, servicePath);
}

}  // namespace Vantor::CommonSdk
