#pragma once

#include <set>

#include "engine/core/Event.h"
#include "sdk/common/collections/FileSystemStorageDictionary.h"
#include "sdk/common/http/BackOff.h"
#include "sdk/common/http/JsonHttpService.h"
#include "sdk/common/platform/PlatformIdentifiers.h"

namespace Vantor::CcpaSdk {

// Whether ads may be shown to somebody in California. The last answer counts until there is another, and yes before the
// first; the service is asked until it answers.
class CcpaService : public std::enable_shared_from_this<CcpaService> {
public:
    struct Parts {
        CommonSdk::Uri endpoint;
        std::shared_ptr<CommonSdk::IHttpService> httpService;
        std::shared_ptr<CommonSdk::IExecutor> executor;
        std::shared_ptr<CommonSdk::PlatformIdentifiersFactory> identifiers;
        std::shared_ptr<CommonSdk::FileSystemStorageDictionary> storage;
        std::function<std::string()> getOrbix;
        std::int64_t minRetryBackOff = 5000, maxRetryBackOff = 3'600'000;   // milliseconds
    };
    using Ids = std::set<std::string>;

    static void Init(const Ids& ids);   // once for each living scope
    static CcpaService& GetService();   // throws before Init

    explicit CcpaService(const Parts& parts);

    bool ShouldShowAds();
    void SetIds(const Ids& newIds);     // of the player; those of the device are added. Asks, if they are new

    Engine::Event<bool> ccpaStateChange;

private:
    void Query();
    CommonSdk::Uri MakeAddress(const CommonSdk::PlatformIdentifiers& platform) const;
    void Retry(const std::exception_ptr& error);

    const Parts parts;
    CommonSdk::JsonHttpService http;
    CommonSdk::ExponentialBackOff backoff;
    std::optional<Ids> ids;             // none: nobody has set them yet
    bool isAsked = false;               // and not answered yet
};

}  // namespace Vantor::CcpaSdk
