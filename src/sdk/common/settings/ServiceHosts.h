#pragma once

#include <string>

namespace Vantor::CommonSdk {

// The hosts of the services, from assets/settings/services.json. If a domain is empty in that file, its services run
// inside this program.
struct ServiceHosts {
    static constexpr const char* simulatedDomain = "services.localhost";

    std::string logServicePrefix;   // for example "logs-", if the host is "logs-prd.DOMAIN"
    std::string logServiceDomain;
    std::string serviceDomain;
    std::string authSecret;         // the secret of the login service, in Base64
    std::string contentDomain;      // the domain of the content delivery network

    static const ServiceHosts& Get();            // reads the file on first use
    static void Set(ServiceHosts hosts);
};

}  // namespace Vantor::CommonSdk
