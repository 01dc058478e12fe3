#pragma once

#include <chrono>

#include "sdk/adnetwork/TrackingStatus.h"
#include "sdk/common/executor/IExecutor.h"
#include "sdk/common/settings/ServiceSettings.h"

namespace Vantor::AppleAdNetworkSdk {

struct AppleAdNetworkSettings : CommonSdk::ServiceSettings {
    explicit AppleAdNetworkSettings(std::string rtsGameName)
        : ServiceSettings("skadnetwork", "v1"), rtsGameName(std::move(rtsGameName)) {}

    std::string rtsGameName;
    std::chrono::milliseconds conversionValuePollFrequency = std::chrono::minutes(5);
    std::chrono::milliseconds conversionValuePollDuration = std::chrono::days(1);
    bool disableAutoAttribution = false, disableConversionValuePolling = false;
};

// Which ads bring players, and the system's question whether it may track them. This platform has neither: the service does
// nothing, and says that tracking is unsupported.
class AppleAdNetworkService {
public:
    static void Init(std::shared_ptr<AppleAdNetworkSettings> settings);   // once for each living scope
    static AppleAdNetworkService& GetService();                           // throws before Init

    explicit AppleAdNetworkService(std::shared_ptr<CommonSdk::IExecutor> executor) : executor(std::move(executor)) {}
    virtual ~AppleAdNetworkService() = default;

    virtual void RegisterAppForAdNetworkAttribution() {}
    virtual TrackingStatus GetTrackingStatus() const { return TrackingStatus::Unsupported; }
    virtual CommonSdk::IFuture<TrackingStatus> ShowTrackingConsentDialog();
    virtual CommonSdk::IFuture<bool> IsTrackingAuthorized();

private:
    const std::shared_ptr<CommonSdk::IExecutor> executor;
};

// What the maker's collector hears of it, where there is such a service.
class AppleAdNetworkAnalytics {
public:
    static void RegisterAttribution();
    static void UpdateConversionScore(int conversionScore, const std::string& conversionScoreReason);
    static void ShowConsentDialog(TrackingStatus status, const std::string& idfa);
};

}  // namespace Vantor::AppleAdNetworkSdk
