#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/core/Math.h"
#include "game/analytics/records/AnalyticsAdData.h"
#include "game/config/records/AdsRecords.h"

namespace Corvex::Ads {

// An ad that the network has made, to be shown once. It calls back on any thread.
class IAd {
public:
    virtual ~IAd() = default;

    virtual void Show() = 0;
    virtual void Hide() = 0;      // banners alone
    virtual void Destroy() = 0;   // nobody wants it any more
    virtual Engine::Vector2 GetSize() const = 0;   // of a banner, in pixels
    virtual std::shared_ptr<const AnalyticsDataDispatching::IAdResponseInfo> GetResponseInfo() const = 0;

    std::function<void()> opened, rewarded, closed;
    std::function<void(const std::string& error)> failedToShow;
    std::function<void(const AnalyticsDataDispatching::AdValue& value)> paid;
};

// The ads service, with the networks behind it. It answers on any thread, late, or never.
class IAdNetwork {
public:
    struct Request {
        std::map<std::string, std::string> extras;
        std::map<std::string, std::string> bidding;   // for the second network; empty without it
    };
    struct Adapter {
        bool isReady = false;
        std::string description;
    };
    using Loaded = std::function<void(std::shared_ptr<IAd> ad, const std::string& error)>;   // no ad with an error

    virtual ~IAdNetwork() = default;

    virtual void SetPrivacy(const std::string& adapter, const std::string& flag, const std::string& value) = 0;
    // Starts Facebook's network and fetches its bidder token in the background. Call this before Initialize(). May throw.
    virtual void InitializeAudienceNetwork() = 0;
    virtual void Initialize(std::function<void(const std::map<std::string, Adapter>& adapters)> completed) = 0;
    virtual void InitializeBidding(const std::string& appId, bool isTesting) = 0;
    virtual void Load(AdType type, const std::string& adUnitId, const Request& request, Loaded loaded) = 0;

    virtual std::string DescribeLatestCalls() const = 0;   // for testers

    static inline std::shared_ptr<IAdNetwork> instance;   // without one there are no ads
};

}  // namespace Corvex::Ads
