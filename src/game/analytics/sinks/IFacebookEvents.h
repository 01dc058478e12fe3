#pragma once

#include <memory>
#include <optional>
#include <string>

#include "game/analytics/records/AnalyticsData.h"

namespace Corvex {

// Sends events about the player to Facebook.
class IFacebookEvents {
public:
    static inline std::shared_ptr<IFacebookEvents> instance;   // null if the service isn't available

    using Parameters = AnalyticsDataDispatching::AnalyticsDict;

    virtual ~IFacebookEvents() = default;
    virtual bool IsInitialized() const = 0;
    virtual void LogAppEvent(const std::string& name, std::optional<float> valueToSum, const Parameters& parameters) = 0;
    virtual void LogPurchase(float amount, const std::string& currency, const Parameters& parameters) = 0;
};

}  // namespace Corvex
