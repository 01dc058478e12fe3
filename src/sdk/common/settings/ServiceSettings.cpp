#include "sdk/common/settings/ServiceSettings.h"

#include <stdexcept>

#include "sdk/common/settings/ServiceHosts.h"

namespace Vantor::CommonSdk {

const Uri& ServiceSettings::GetServiceEndpoint() {
    if (!endpoint.IsEmpty()) return endpoint;
    if (serviceId.empty() || !commonSettings) {
        throw std::invalid_argument(
            "ServiceEndpoint must be used with constructor that supports serviceId and servicePath");
    }
    const bool isProduction = commonSettings->runtimeEnvironment == RuntimeEnvironment::Production;
    const std::string& own = commonSettings->serviceUrlEnvironment;
    const std::string urlEnvironment =
        own.empty() ? GetUrlEnvironment(isProduction ? RuntimeEnvironment::Production : RuntimeEnvironment::Staging) : own;
    endpoint = GenerateServiceUrl(serviceId, servicePath, urlEnvironment, commonSettings->mirexGameId);
    return endpoint;
}

std::string ServiceSettings::GetUrlEnvironment(RuntimeEnvironment environment) {
    switch (environment) {
        case RuntimeEnvironment::Development: return "dev";
        case RuntimeEnvironment::Qa1: return "qa";
        case RuntimeEnvironment::Staging: return "stg";
        case RuntimeEnvironment::Production: return "prd";
    }
    return {};
}

Uri ServiceSettings::GenerateServiceUrl(const std::string& serviceId, const std::string& servicePath,
                                        const std::string& urlEnvironment, const std::string& mirexGameId) {
    const ServiceHosts& hosts = ServiceHosts::Get();
    const bool isContent = serviceId == "config";
    const bool beginsWithEnvironment = isContent || serviceId == "gem" || serviceId == "crm";
    const std::string host = beginsWithEnvironment ? fmt::format("{}-{}-{}", urlEnvironment, serviceId, mirexGameId)
                                                   : fmt::format("{}-{}-{}", serviceId, mirexGameId, urlEnvironment);
    return fmt::format("https://{}.{}/{}", host, isContent ? hosts.contentDomain : hosts.serviceDomain, servicePath);
}

}  // namespace Vantor::CommonSdk
