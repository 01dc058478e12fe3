#pragma once

#include <string>

namespace Vantor::CommonSdk {

// Where the maker's services are: assets/settings/services.json. Where no domain is set, this program answers itself.
struct ServiceHosts {
    static constexpr const char* domainWithin = "services.localhost";

    std::string logServicePrefix;   // of the host: "logs-" makes it logs-prd.DOMAIN
    std::string logServiceDomain;
    std::string serviceDomain;
    std::string authSecret;         // of the login service, in Base64
    std::string contentDomain;      // of the content network

    static const ServiceHosts& Get();            // read when somebody first asks
    static void Set(ServiceHosts hosts);
};

}  // namespace Vantor::CommonSdk
