#include "game/reports/AnalyticsDataDispatcherVN.h"

#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/reports/Snapshots.h"
#include "game/reports/collector/CollectorEvents.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserSettings.h"
#include "sdk/analytics/events/Progress.h"

namespace Corvex::AnalyticsDataDispatching {
namespace {

// The collector has special types for some events, which functions such as SubscribeRounds() send. Most of these events are also
// sent with the general type, GameCustom. Only these aren't.
constexpr std::string_view sentAsSpecialTypeOnly[] = {"MenuSceneLoading", "CMPConsented", "CasualTilesetSelected"};

bool IsFilteredOut(std::string_view eventName) {
    const auto* configuration = DataFramework::Get<GameConfigBehaviour>()->GetGameConfiguration();
    return configuration && std::ranges::find(configuration->filteredMobileAnalyticEvents, eventName) !=
                                configuration->filteredMobileAnalyticEvents.end();
}

// Returns everything that an analytics event reports: its own data, such as the level that was won, and facts about the player.
vn::analytics::event::AvroMap<std::string> CollectEntries(const AnalyticsEventArgs<>& e) {
    const AnalyticsData* records[] = {e.eventData.get(), &e.player.inventoryData, &e.player.otherData, &e.player.progressData};
    std::size_t entryCount = 2;   // RecordEvent() adds two more entries to the result
    for (const AnalyticsData* record : records) entryCount += record->GetDataDict().GetCount();
    vn::analytics::event::AvroMap<std::string> entries;
    entries.reserve(entryCount);
    for (const AnalyticsData* record : records) {
        for (const auto& [key, value] : record->GetDataDict()) {
            if (!value.IsNull()) entries.emplace_back(key, value.ToText());
        }
    }
    return entries;
}

}  // namespace

AnalyticsDataDispatcherVN::AnalyticsDataDispatcherVN(AnalyticsDataDispatcher& analytics) {
    RegisterOnEvents(analytics);
    analytics.InvokeMissingEvents(*this);
}

// Subscribes to all events. RecordEvent() sends almost all of them, in a general form. In addition, the functions at the end send
// some events in special forms that the collector has for them.
void AnalyticsDataDispatcherVN::RegisterOnEvents(AnalyticsDataDispatcher& analytics) {
    using VN = AnalyticsDataDispatcherVN;
    for (AnalyticsEvent<>* event : analytics.GetEvents()) {
        const bool hasOwnHandler = event == &analytics.onAdjustAttributionChanged;
        const bool isSpecial = std::ranges::find(sentAsSpecialTypeOnly, event->GetName()) != std::end(sentAsSpecialTypeOnly);
        if (!hasOwnHandler && !isSpecial) event->Add<&VN::RecordEvent>(this);
    }
    analytics.onAdjustAttributionChanged.Add<&VN::OnAdjustAttributionChanged>(this);
    SubscribeRounds(analytics, this);
    SubscribeGoods(analytics, this);
    SubscribeProgress(analytics, this);
    SubscribePeople(analytics, this);
    SubscribeAppEvents(analytics, this);
}

// Called for almost everything that the game reports to analytics, for example when the player wins a level. Sends the event to the
// publisher's server, together with facts about the player.
void AnalyticsDataDispatcherVN::RecordEvent(const AnalyticsEventArgs<>& e) {
    if (IsFilteredOut(e.eventName)) return;   // the configuration lists events that aren't sent
    vn::analytics::event::GameCustom event{.eventName = std::string(e.eventName)};   // a format for all kinds of events
    auto& entries = event.header.customData.emplace(CollectEntries(e));
    entries.emplace_back("eventId", std::to_string(GetPlayer().GetAndIncreaseEventVNId()));
    entries.emplace_back("localTimestamp", GetLocalTimestamp());
    Send(event);
}

// Reports the event, and remembers whether the player came from an ad campaign for people who like to watch ads. The trackers of
// these campaigns have "-ARO-" in their names.
void AnalyticsDataDispatcherVN::OnAdjustAttributionChanged(const AnalyticsEventArgs<AnalyticsJsonData>& e) {
    const Engine::Json& attribution = e.eventData->GetData();
    const bool isAdOriented = attribution.is_object() && attribution.contains("trackerName") &&
                              attribution["trackerName"].dump().find("-ARO-") != std::string::npos;
    if (isAdOriented) GetPlayer().GetSettings().SetIsAdOriented(true);
    RecordEvent({e.eventName, e.eventData, e.player});
}

}  // namespace Corvex::AnalyticsDataDispatching
