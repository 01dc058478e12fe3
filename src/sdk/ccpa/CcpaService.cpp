#include "sdk/ccpa/CcpaService.h"

#include "engine/core/Strings.h"
#include "sdk/common/injection/ServiceInjector.h"
#include "sdk/common/settings/ServiceHosts.h"
#include "sdk/orbix/OrbixService.h"

namespace Vantor::CcpaSdk {
namespace {

using namespace CommonSdk;

const Logger& log = LoggerManager::GetLogger("Vantor.CcpaSdk.CcpaService");
const VantorBuildInfo info("Vantor.CcpaSdk", "4.4.0", 1743689788086);

constexpr const char* showAdKey = "ShowAds";

// Thrown if the service answers with an error status.
class CcpaException : public std::runtime_error {
public:
    using runtime_error::runtime_error;
};

class CcpaInjector : public ServiceInjector<CcpaService> {
public:
    explicit CcpaInjector(const CcpaService::Ids& ids) : ServiceInjector([this] { return MakeService(); }), ids(ids) {}

protected:
    void PostInit() override { service->SetIds(ids); }

private:
    // Creates the service, which finds out whether ads may be shown to the player under the privacy law of California (CCPA).
    std::shared_ptr<CcpaService> MakeService() const {
        return std::make_shared<CcpaService>(CcpaService::Parts{
            // The web service has this odd name. It isn't a trap for attackers.
            .endpoint = fmt::format("https://ccpa.{}/v1/honeypot", ServiceHosts::Get().serviceDomain),
            .httpService = *services->httpService,
            .executor = *services->executor,
            .identifiers = *services->platformIdentifiersFactory,
            .storage = services->storageDictionaryFactory->Create("Vantor.CcpaSdk.CcpaService"),
            .getDeviceId = [] { return OrbixSdk::OrbixService::GetService().GetOrbix(); },   // the device's id
        });
    }

    const CcpaService::Ids ids;
};

struct Reply {
    bool showAds = false;
};

}  // namespace

void CcpaService::Init(const Ids& ids) {
    ScopedService::Init<CcpaService>([&] { return std::make_shared<CcpaInjector>(ids); });
}
CcpaService& CcpaService::GetService() { return ScopedService::Get<CcpaService>(); }

CcpaService::CcpaService(const Parts& parts)
    : parts(parts), http(parts.httpService), backoff(parts.minRetryBackOff, parts.maxRetryBackOff) {}

// Returns whether ad networks may use the player's data. The web service decides that, and calls it `showAds`. Until it has
// answered, the result is true.
bool CcpaService::AllowsDataSharing() {
    const auto stored = parts.storage->Get(showAdKey);
    const std::string decision = Engine::ToLower(Engine::Trim(stored.value_or("True")));
    if (decision == "true") return true;
    if (decision == "false") return false;
    log.Error(fmt::format("Bad showAds value in local storage '{}'", *stored));
    parts.storage->Remove(showAdKey);
    return true;
}

// Sets the player's ids. If they have changed, asks the web service again whether the player allows ads.
void CcpaService::SetIds(const Ids& newIds) {
    if (newIds == ids) return;
    ids = newIds;
    if (isQuerying) return;   // if the current request fails, the next attempt contains the new ids
    isQuerying = true;
    backoff.Reset();
    Query();
}

// A web service decides whether ads may use the player's data. Returns the address that asks for this decision. It contains all ids
// by which the service could know the player or the phone.
Uri CcpaService::MakeAddress(const PlatformIdentifiers& idsFromPhone) const {
    Ids all = *ids;   // of the player
    all.insert(idsFromPhone.deviceId.GetId().value_or(""));
    all.insert(idsFromPhone.advertisingId.GetId().value_or(""));
    all.insert(parts.getDeviceId());   // the id that the publisher has given to the phone
    all.erase("");   // unknown ids are empty
    Uri address = parts.endpoint;
    for (auto& id : all) address = address.AddQueryParam("id", id);
    return address;
}

// Asks a web service whether ads may use the player's data. If the request fails, it is sent again later.
void CcpaService::Query() {
    const auto self = shared_from_this();
    const auto sendRequest = [self](const PlatformIdentifiers& idsFromPhone) {
        return self->http.Request<Reply>(HttpRequest<>{.uri = self->MakeAddress(idsFromPhone)});
    };
    const auto takeResponse = [self](const HttpResponse<Reply>& response) {
        if (!response.IsSuccess()) {
            throw CcpaException(
                fmt::format("CCPA request response code {}: {} ", response.statusCode, response.GetBytes()));
        }
        self->SaveDecision(response.body.value_or(Reply()).showAds);
    };
    const auto retry = [self](std::exception_ptr error) { self->Retry(error); };
    parts.identifiers->GetPlatformIdentifiers().Then(sendRequest).Then(takeResponse).Catch(retry);
}

// Called when the web service has decided whether ads may use the player's data.
void CcpaService::SaveDecision(bool showAds) {
    parts.storage->Set(showAdKey, showAds ? "True" : "False");
    isQuerying = false;
    ccpaStateChange(AllowsDataSharing());
}

// Repeats a failed request after a pause. If the web service has responded with an error, the pause is longer each time. After
// other errors, for example if the phone is offline, the pause is always `minRetryBackOff`.
void CcpaService::Retry(const std::exception_ptr& error) {
    log.Warn(GetMessage(error));
    std::int64_t delay = parts.minRetryBackOff;
    try {
        std::rethrow_exception(error);
    } catch (const CcpaException&) {   // the service has responded with an error
        delay = backoff.NextBackOff();
    } catch (...) {
    }
    parts.executor->Execute(delay, [weak = weak_from_this()] {
        if (const auto self = weak.lock()) self->Query();
    });
}

}  // namespace Vantor::CcpaSdk
