#pragma once

#include "game/analytics/hub/AnalyticsEvent.h"
#include "sdk/analytics/AnalyticsService.h"

namespace Corvex::AnalyticsDataDispatching {

// Subscribe to the events for which the collector has special types.
void SubscribeRounds(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink);   // starts and ends of levels
void SubscribeGoods(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink);   // goods: received, spent, bought
void SubscribeProgress(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink);   // loading, quests and timed events
void SubscribePeople(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink);   // friends, logins, tournaments
void SubscribeAppEvents(AnalyticsDataDispatcher& analytics, AnalyticsDataDispatcherBase* sink);   // start, errors, popups, ads

template <class Event>
vn::analytics::event::UUID Send(Event& event) { return Vantor::AnalyticsSdk::AnalyticsService::GetService().Send(event); }

// Fills in an event's `customData`, whose values are all texts.
class Entries {
public:
    template <class Event>
    explicit Entries(Event& event) : map(event.header.customData.emplace()) {}

    Entries& Text(std::string_view key, const AnalyticsValue& value) {   // adds an empty text if `value` is null
        Vantor::AnalyticsSdk::Put(map, key, value.ToText());
        return *this;
    }
    Entries& IfPresent(std::string_view key, const AnalyticsValue& value) { return value.IsNull() ? *this : Text(key, value); }
    // Adds 0, false or an empty text if there is no value.
    template <class T>
    Entries& OrDefault(std::string_view key, const std::optional<T>& value) { return Text(key, value.value_or(T())); }
    // Adds the date and time on the player's device.
    Entries& LocalTime(const PlayerSnapshots& player) { return Text("localTimestamp", player.otherData.GetLocalTimestamp()); }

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
