#include "sdk/common/settings/ServiceHosts.h"

#include "engine/core/AuthoredJson.h"
#include "engine/core/JsonRecord.h"
#include "engine/platform/Resources.h"

namespace Vantor::CommonSdk {
namespace {

// Reads the domains of the services. A service without a domain runs inside this program.
ServiceHosts Read() {
    constexpr const char* file = "settings/services.json";
    Engine::AuthoredJson authored;
    authored.Read(file, Engine::Resources::ReadText(file).value_or("{}"));
    authored.Check(Engine::GetJsonType<ServiceHosts>());
    if (!authored.GetMistakes().empty()) throw Engine::JsonError(authored.GetMistakes().front());
    auto read = Engine::FromJson<ServiceHosts>(authored.Get());
    for (std::string* domain : {&read.logServiceDomain, &read.serviceDomain, &read.contentDomain}) {
        if (domain->empty()) *domain = ServiceHosts::simulatedDomain;
    }
    return read;
}

ServiceHosts& GetCurrent() {
    static ServiceHosts hosts = Read();
    return hosts;
}

}  // namespace

const ServiceHosts& ServiceHosts::Get() { return GetCurrent(); }
void ServiceHosts::Set(ServiceHosts hosts) { GetCurrent() = std::move(hosts); }

}  // namespace Vantor::CommonSdk
