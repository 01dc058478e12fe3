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
    std::shared_ptr<CcpaService> MakeService() const {
        return std::make_shared<CcpaService>(CcpaService::Parts{
            .endpoint = fmt::format("https://ccpa.{}/v1/honeypot", ServiceHosts::Get().serviceDomain),
            .httpService = *services->httpService,
            .executor = *services->executor,
            .identifiers = *services->platformIdentifiersFactory,
            .storage = services->storageDictionaryFactory->Create("Vantor.CcpaSdk.CcpaService"),
            .getOrbix = [] { return OrbixSdk::OrbixService::GetService().GetOrbix(); },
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

bool CcpaService::ShouldShowAds() {
    const auto stored = parts.storage->Get(showAdKey);
    const std::string answer = Engine::ToLower(Engine::Trim(stored.value_or("True")));
    if (answer == "true") return true;
    if (answer == "false") return false;
    log.Error(fmt::format("Bad showAds value in local storage '{}'", *stored));
    parts.storage->Remove(showAdKey);
    return true;
}

void CcpaService::SetIds(const Ids& newIds) {
    if (newIds == ids) return;
    ids = newIds;
    if (std::exchange(isQuerying, true)) return;   // Query() sends the new ids after the current request
    backoff.Reset();
    Query();
}

Uri CcpaService::MakeAddress(const PlatformIdentifiers& platform) const {
    Ids all = *ids;
    all.insert({platform.deviceId.GetId().value_or(""), platform.advertisingId.GetId().value_or(""), parts.getOrbix()});
    all.erase("");
    Uri address = parts.endpoint;
    for (auto& id : all) address = address.AddQueryParam("id", id);
    return address;
}

void CcpaService::Query() {
    const auto self = shared_from_this();
    const auto ask = [self](const PlatformIdentifiers& platform) {
        self->sentIds = self->ids;
        return self->http.Request<Reply>(HttpRequest<>{.uri = self->MakeAddress(platform)});
    };
    const auto take = [self](const HttpResponse<Reply>& response) {
        if (!response.IsSuccess()) {
            throw CcpaException(
                fmt::format("CCPA request response code {}: {} ", response.statusCode, response.GetBytes()));
        }
        self->parts.storage->Set(showAdKey, response.body.value_or(Reply()).showAds ? "True" : "False");
        const bool hasNewIds = self->sentIds != self->ids;
        self->isQuerying = hasNewIds;
        self->ccpaStateChange(self->ShouldShowAds());
        if (hasNewIds) self->Query();
    };
    parts.identifiers->GetPlatformIdentifiers().Then(ask).Then(take).Catch([self](std::exception_ptr error) {
        self->Retry(error);
    });
}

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
