#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "engine/core/Math.h"
#include "game/analytics/records/AnalyticsAdData.h"
#include "game/config/records/AdsRecords.h"

namespace Corvex::Ads {

// An ad from the network, which can be shown once. Its callbacks can come from any thread.
class IAd {
public:
    virtual ~IAd() = default;

    virtual void Show() = 0;
    virtual void Hide() = 0;      // only for banners
    virtual void Destroy() = 0;   // call this when the ad isn't needed any more
    virtual Engine::Vector2 GetSize() const = 0;   // size of a banner, in pixels
    virtual std::shared_ptr<const AnalyticsDataDispatching::IAdResponseInfo> GetResponseInfo() const = 0;

    std::function<void()> opened, rewarded, closed;
    std::function<void(const std::string& error)> failedToShow;
    std::function<void(const AnalyticsDataDispatching::AdValue& value)> paid;
};

// The ads service, which gets its ads from several networks. Its callbacks can come from any thread, late, or never.
class IAdNetwork {
public:
    struct Request {
        std::map<std::string, std::string> extras;
        std::map<std::string, std::string> bidding;   // for the bidding service; empty if it isn't used
    };
    struct Adapter {
        bool isReady = false;
        std::string description;
    };
    using Loaded = std::function<void(std::shared_ptr<IAd> ad, const std::string& error)>;   // `ad` is null if there is an error

    virtual ~IAdNetwork() = default;

    virtual void SetPrivacy(const std::string& adapter, const std::string& flag, const std::string& value) = 0;
    // Starts Facebook's network and fetches its bidder token in the background. Call this before Initialize(). May throw.
    virtual void InitializeAudienceNetwork() = 0;
    virtual void Initialize(std::function<void(const std::map<std::string, Adapter>& adapters)> completed) = 0;
    virtual void InitializeBidding(const std::string& appId, bool isTesting) = 0;
    virtual void Load(AdType type, const std::string& adUnitId, const Request& request, Loaded loaded) = 0;

    virtual std::string DescribeLatestCalls() const = 0;   // for testers

    static inline std::shared_ptr<IAdNetwork> instance;   // null if there are no ads
};

}  // namespace Corvex::Ads
