#pragma once

#include "game/analytics/hub/AnalyticsEvent.h"
#include "sdk/analytics/AnalyticsService.h"

namespace Corvex::AnalyticsDataDispatching {

// What the collector has words of its own for, subject by subject. A sink subscribes all of them, each with one line.
void TellRounds(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink);     // how levels begin and end
void TellGoods(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink);      // what the player gains, spends, buys
void TellProgress(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink);   // steps of something longer
void TellPeople(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink);     // friends, logins, tournaments
void TellUse(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink);        // what he sees and touches; errors

template <class Event>
vn::analytics::event::UUID Send(Event& event) { return Vantor::AnalyticsSdk::AnalyticsService::GetService().Send(event); }

// Fills the free entries of an event, which are texts.
class Entries {
public:
    template <class Event>
    explicit Entries(Event& event) : map(event.header.customData.emplace()) {}

    Entries& Text(std::string_view key, const AnalyticsValue& value) {   // an empty one where there is none
        Vantor::AnalyticsSdk::Put(map, key, value.ToText());
        return *this;
    }
    Entries& IfPresent(std::string_view key, const AnalyticsValue& value) { return value.IsNull() ? *this : Text(key, value); }
    template <class T>
    Entries& Always(std::string_view key, const std::optional<T>& value) { return Text(key, value.value_or(T())); }
    Entries& Timestamp(const PlayerSnapshots& player) { return Text("localTimestamp", player.otherData.GetLocalTimestamp()); }

    Entries& Merge(const AnalyticsData& data) {
        for (const auto& [key, value] : data.GetDataDict()) IfPresent(key, value);
        return *this;
    }
    Entries& MergeAll(const PlayerSnapshots& player, const AnalyticsData& data) {
        return Merge(player.inventoryData).Merge(player.otherData).Merge(player.progressData).Merge(data);
    }

private:
    vn::analytics::event::AvroMap<std::string>& map;
};

}  // namespace Corvex::AnalyticsDataDispatching
