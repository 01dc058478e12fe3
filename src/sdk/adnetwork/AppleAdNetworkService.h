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

// Apple's service that reports which ads bring new players, and asks players whether they allow tracking. This platform
// has no such service. So this class does nothing, and the status is always Unsupported.
class AppleAdNetworkService {
public:
    static void Init(std::shared_ptr<AppleAdNetworkSettings> settings);   // does nothing if already initialized
    static AppleAdNetworkService& GetService();                           // throws if Init() wasn't called

    explicit AppleAdNetworkService(std::shared_ptr<CommonSdk::IExecutor> executor) : executor(std::move(executor)) {}
    virtual ~AppleAdNetworkService() = default;

    virtual void RegisterAppForAdNetworkAttribution() {}
    virtual TrackingStatus GetTrackingStatus() const { return TrackingStatus::Unsupported; }
    virtual CommonSdk::IFuture<TrackingStatus> ShowTrackingConsentDialog();
    virtual CommonSdk::IFuture<bool> IsTrackingAuthorized();

private:
    const std::shared_ptr<CommonSdk::IExecutor> executor;
};

// Sends analytics events about ad attribution and tracking consent.
class AppleAdNetworkAnalytics {
public:
    static void RegisterAttribution();
    static void UpdateConversionScore(int conversionScore, const std::string& conversionScoreReason);
    static void ShowConsentDialog(TrackingStatus status, const std::string& idfa);
};

}  // namespace Vantor::AppleAdNetworkSdk
