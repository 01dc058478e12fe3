#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "game/analytics/records/AnalyticsData.h"

namespace Corvex::AnalyticsDataDispatching {

// What the ad service knows about an ad that it has loaded. These functions can throw.
class IAdResponseInfo {
public:
    virtual ~IAdResponseInfo() = default;
    virtual std::string GetMediationAdapterClassName() const = 0;
    virtual std::string GetResponseId() const = 0;
};

// The revenue from an ad.
struct AdValue {
    enum class PrecisionType { Unknown, Estimated, PublisherProvided, Precise };

    PrecisionType precision = {};
    std::int64_t value = 0;   // in millionths of the currency
    std::string currencyCode;
};

// One step in the life of an ad, from loading the ad to rewarding the player.
struct AnalyticsAdData : AnalyticsData {
    KEYED(std::string, ClassName, "ad.className")
    KEYED(std::string, ResponseId, "ad.responseId")
    KEYED(std::string, Network, "ad.network")
    KEYED(std::string, Type, "ad.type")
    KEYED(std::string, Placement, "ad.placement")
    KEYED(std::string, Message, "ad.message")
    KEYED(std::string, GUID, "ad.guid")
    KEYED(std::string, WaterfallGUID, "ad.waterfallGuid")
    KEYED(std::string, UnitId, "ad.unitId")
    KEYED(int, FlowIndex, "ad.flowIndex")
    KEYED(std::string, Precision, "ad.adValue.precision")
    KEYED(std::int64_t, Value, "ad.adValue.value")
    KEYED(std::string, CurrencyCode, "ad.adValue.currencyCode")
    KEYED(std::string, UIState, "ad.custom.uiState")
    KEYED(std::string, UIPlacement, "ad.custom.uiPlacement")

    const std::shared_ptr<const IAdResponseInfo>& GetResponseInfo() const { return responseInfo; }
    void SetResponseInfo(std::shared_ptr<const IAdResponseInfo> info);   // stores `info`, and sets ClassName and ResponseId from it
    void SetAdValue(const std::optional<AdValue>& value);

private:
    std::shared_ptr<const IAdResponseInfo> responseInfo;
};

struct AnalyticsFreeGoldAdData : AnalyticsData {
    KEYED(int, WatchedCount, "freeGoldAd.watchedCount")
};

}  // namespace Corvex::AnalyticsDataDispatching
