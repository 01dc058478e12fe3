#pragma once

#include <optional>
#include <string>

#include "game/analytics/records/LiveOpsRecords.h"
#include "game/config/liveops/CorvexOffer.h"
#include "game/config/liveops/MicroEvent.h"
#include "game/state/liveops/TriggerItemSetting.h"

namespace Corvex {

class EventSetting;
class MicroEventSetting;
class OfferSetting;

// Creates the analytics records about offers, micro events and timed events: their configuration and the player's progress.
class LiveOpsReports {
public:
    using Record = AnalyticsDataDispatching::AnalyticsTriggerConfigurableData;
    using ShownReason = std::optional<Placements>;

    static Record Describe(const CorvexOffer& offer, OfferSetting& setting, ShownReason placement,
                           const std::string& boughtId = {});   // the bundle that was bought
    static Record Describe(const MicroEvent& microEvent, MicroEventSetting& setting, ShownReason placement);
    static Record DescribeStart(const CorvexOffer& offer, OfferSetting& setting, Placements placement);
    static Record DescribeStart(const MicroEvent& microEvent, MicroEventSetting& setting, Placements placement);
    static Record DescribeEnd(const CorvexOffer& offer, OfferSetting& setting, ShownReason placement, ItemEndReason reason);
    static Record DescribeEnd(const MicroEvent& microEvent, MicroEventSetting& setting, ShownReason placement,
                              ItemEndReason reason);

    // Describes one of the bundles in an offer.
    static Record DescribeBundle(const CorvexOffer& offer, OfferSetting& setting, const CorvexOffer::StockedBundle& stocked,
                                 int index, Placements placement);

    // Call this after the purchase was counted in the offer's state. transactionId is empty for purchases with gold.
    static Record DescribePurchase(const CorvexOffer& offer, OfferSetting& setting, const Bundle& bundle, Placements placement,
                                   const std::string& transactionId);

    static void Describe(AnalyticsDataDispatching::AnalyticsCorvexEventData& record, const CorvexConfigurable& event,
                         EventSetting& setting, ShownReason placement, const std::string& reason);
    static AnalyticsDataDispatching::AnalyticsCorvexEventConfigurationData DescribeStart(
        const CorvexConfigurable& event, EventSetting& setting, Placements placement, const std::string& reason);
};

}  // namespace Corvex
