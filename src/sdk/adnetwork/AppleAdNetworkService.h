#pragma once

#include <string>

#include "sdk/adnetwork/TrackingStatus.h"
#include "sdk/common/executor/ExecutorExtensions.h"

namespace Vantor::AppleAdNetworkSdk {

// Asks the player whether ads may follow him, and tells ad networks of installs. This platform has neither, so there is
// nothing to ask and nobody to tell.
class AppleAdNetworkService {
public:
    explicit AppleAdNetworkService(std::shared_ptr<CommonSdk::IExecutor> executor) : executor(std::move(executor)) {}

    void RegisterAppForAdNetworkAttribution() {}
    TrackingStatus GetTrackingStatus() const { return TrackingStatus::Unsupported; }
    CommonSdk::IFuture<TrackingStatus> ShowTrackingConsentDialog() {
        return CommonSdk::ExecutorExtensions::CompletedFuture(*executor, TrackingStatus::Unsupported);
    }
    CommonSdk::IFuture<bool> IsTrackingAuthorized() { return CommonSdk::ExecutorExtensions::CompletedFuture(*executor, false); }

private:
    const std::shared_ptr<CommonSdk::IExecutor> executor;
};

// Tells the maker's analytics of it, where there is something to tell.
class AppleAdNetworkAnalytics {
public:
    static void RegisterAttribution();
    static void UpdateConversionScore(int score, const std::string& reason);   // which is left out if it is none
    static void ShowConsentDialog(TrackingStatus status, const std::string& idfa);
};

}  // namespace Vantor::AppleAdNetworkSdk
