#pragma once

#include <set>

#include "engine/core/Event.h"
#include "sdk/common/collections/FileSystemStorageDictionary.h"
#include "sdk/common/http/BackOff.h"
#include "sdk/common/http/JsonHttpService.h"
#include "sdk/common/platform/PlatformIdentifiers.h"

namespace Vantor::CcpaSdk {

// Tells whether ads may be shown under the privacy law of California (CCPA). A web service decides this. If the request
// fails, it is repeated. The last decision is saved. Before the first decision, ads may be shown.
class CcpaService : public std::enable_shared_from_this<CcpaService> {
public:
    struct Parts {
        CommonSdk::Uri endpoint;
        std::shared_ptr<CommonSdk::IHttpService> httpService;
        std::shared_ptr<CommonSdk::IExecutor> executor;
        std::shared_ptr<CommonSdk::PlatformIdentifiersFactory> identifiers;
        std::shared_ptr<CommonSdk::FileSystemStorageDictionary> storage;
        std::function<std::string()> getDeviceId;
        std::int64_t minRetryBackOff = 5000, maxRetryBackOff = 3'600'000;   // milliseconds
    };
    using Ids = std::set<std::string>;

    static void Init(const Ids& ids);   // does nothing if already initialized
    static CcpaService& GetService();   // throws if Init() wasn't called

    explicit CcpaService(const Parts& parts);

    bool AllowsDataSharing();
    void SetIds(const Ids& newIds);     // ids of the player; if they are new, asks the service again

    Engine::Event<bool> ccpaStateChange;

private:
    void Query();
    CommonSdk::Uri MakeAddress(const CommonSdk::PlatformIdentifiers& idsFromPhone) const;
    void SaveDecision(bool showAds);
    void Retry(const std::exception_ptr& error);

    const Parts parts;
    CommonSdk::JsonHttpService http;
    CommonSdk::ExponentialBackOff backoff;
    std::optional<Ids> ids;             // empty until SetIds() is called
    bool isQuerying = false;            // true until a request has succeeded, also during the pauses between attempts
};

}  // namespace Vantor::CcpaSdk
