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
            // In spite of its name, "honeypot" is the real address.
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
    if (isQuerying) return;   // Query() sends the new ids after the current request
    isQuerying = true;
    backoff.Reset();
    Query();
}

// Adds all ids of the player and of the phone to the address of the web service. getDeviceId() returns the publisher's own id.
Uri CcpaService::MakeAddress(const PlatformIdentifiers& platform) const {
    Ids all = *ids;
    all.insert({platform.deviceId.GetId().value_or(""), platform.advertisingId.GetId().value_or(""), parts.getDeviceId()});
    all.erase("");   // unknown ids are empty
    Uri address = parts.endpoint;
    for (auto& id : all) address = address.AddQueryParam("id", id);
    return address;
}

// Asks the web service whether ads may be shown to the player, and saves its decision. If SetIds() is called during the request, it
// doesn't send another one, so this function does that afterwards.
void CcpaService::Query() {
    const auto self = shared_from_this();
    const auto sendRequest = [self](const PlatformIdentifiers& platform) {
        self->sentIds = self->ids;
        return self->http.Request<Reply>(HttpRequest<>{.uri = self->MakeAddress(platform)});
    };
    const auto saveDecision = [self](const HttpResponse<Reply>& response) {
        if (!response.IsSuccess()) {
            throw CcpaException(
                fmt::format("CCPA request response code {}: {} ", response.statusCode, response.GetBytes()));
        }
        self->parts.storage->Set(showAdKey, response.body.value_or(Reply()).showAds ? "True" : "False");
        const bool hasNewIds = self->sentIds != self->ids;
        // If there are new ids, the next request starts below. Set `isQuerying` before the event: its listeners can call SetIds(),
        // which sends a request itself if `isQuerying` is false.
        self->isQuerying = hasNewIds;
        self->ccpaStateChange(self->AllowsDataSharing());
        if (hasNewIds) self->Query();
    };
    const auto retry = [self](std::exception_ptr error) { self->Retry(error); };
    parts.identifiers->GetPlatformIdentifiers().Then(sendRequest).Then(saveDecision).Catch(retry);
}

// Repeats a failed request after a pause. The pause only grows if the web service itself reports errors (CcpaException), not if the
// phone is offline, for example.
void CcpaService::Retry(const std::exception_ptr& error) {
    log.Warn(GetMessage(error));
    std::int64_t delay = parts.minRetryBackOff;
    try {
        std::rethrow_exception(error);
    } catch (const CcpaException&) {
        delay = backoff.NextBackOff();
    } catch (...) {
    }
    parts.executor->Execute(delay, [weak = weak_from_this()] {
        if (const auto self = weak.lock()) self->Query();
    });
}

}  // namespace Vantor::CcpaSdk
