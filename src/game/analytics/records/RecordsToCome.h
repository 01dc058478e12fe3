#pragma once

#include "game/analytics/records/AnalyticsIAPData.h"

// Records that are still empty. Those of timed events, micro events and offers are made of the configuration, its saved
// state and what happened, and take all that already.
namespace Corvex::AnalyticsDataDispatching {

struct AnalyticsInitialLoadData : AnalyticsData {};
struct AnalyticsGiftingData : AnalyticsData {};
struct AnalyticsFreeGoldAdData : AnalyticsData {
    KEYED(int, WatchedCount, "freeGoldAd.watchedCount")
};
struct AnalyticsComebackData : AnalyticsData {};

struct AnalyticsCorvexEventData : AnalyticsData {
    AnalyticsCorvexEventData(const auto&... facts) {}
};
struct AnalyticsCorvexEventConfigurationData : AnalyticsCorvexEventData {
    using AnalyticsCorvexEventData::AnalyticsCorvexEventData;
};
struct AnalyticsCorvexEventProgressionData : AnalyticsCorvexEventData {
    using AnalyticsCorvexEventData::AnalyticsCorvexEventData;
};

struct AnalyticsTriggerConfigurableData : AnalyticsData {
    AnalyticsTriggerConfigurableData(const auto&... facts) {}
};
struct AnalyticsTriggerConfigurationData : AnalyticsTriggerConfigurableData {
    using AnalyticsTriggerConfigurableData::AnalyticsTriggerConfigurableData;
};
struct AnalyticsTriggerConfigurableEndData : AnalyticsTriggerConfigurableData {
    using AnalyticsTriggerConfigurableData::AnalyticsTriggerConfigurableData;
};

struct AnalyticsMicroEventData : AnalyticsTriggerConfigurableData {
    using AnalyticsTriggerConfigurableData::AnalyticsTriggerConfigurableData;
};
struct AnalyticsOfferPurchasedData : AnalyticsTriggerConfigurableData {
    using AnalyticsTriggerConfigurableData::AnalyticsTriggerConfigurableData;
};
struct AnalyticsOfferBundleConfigurationData : AnalyticsTriggerConfigurableData {
    using AnalyticsTriggerConfigurableData::AnalyticsTriggerConfigurableData;
};

}  // namespace Corvex::AnalyticsDataDispatching
