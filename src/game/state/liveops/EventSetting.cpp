#include "game/state/liveops/EventSetting.h"

#include "engine/core/Enum.h"
#include "game/analytics/hub/AnalyticsDataDispatcher.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/liveops/LiveOpsReports.h"
#include "game/state/ports/IRunningEvents.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;
using vn::analytics::event::GameTaskTimeline;
using vn::analytics::event::TaskType;

EventSetting::EventSetting(UserProgress& userProgress, std::string name, CorvexEvent::EventTypes eventType)
    : ConfigurableSetting(userProgress), eventType(eventType) {
    SetName(std::move(name));
}

const CorvexEvent* EventSetting::GetRecord() const {
    const auto events = DataFramework::Find<IRunningEvents>();
    return events ? events->GetCurrentRecord(*this) : nullptr;
}

bool EventSetting::TryValidate() {
    return !DataFramework::Get<IRunningEvents>()->EndIfOver(*this, Placements::None);
}

// Starts the event for this player. Analytics gets two reports: how the event is configured, and that it has started.
void EventSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    GenerateImpressionId();   // identifies this run of the event in analytics
    ConfigurableSetting::Activate(event, placement, reason);
    currentConfigurableSubId.SetValue(event.GetSubId());   // the event's date in the calendar, for example "spring_2024030110"

    DataFramework::Get<AnalyticsDataDispatcher>()->FireCorvexEventConfigurationAssigned(
        LiveOpsReports::DescribeStart(event, *this, placement, reason));
    FireProgression(event, GameTaskTimeline::Start, placement, reason);
}

void EventSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    if (IsConfigurableActive()) FireProgression(event, GameTaskTimeline::End, placement, reason);
    ConfigurableSetting::Deactivate(event, placement, reason);
}

void EventSetting::ReportProgress(const CorvexConfigurable& event, std::optional<Placements> placement,
                                  const std::string& reason, const AdditionalData& additionalData) {
    FireProgression(event, GameTaskTimeline::Update, placement, reason, additionalData);
}

// Reports to analytics that the event has started or ended, or that the player has made progress in it.
void EventSetting::FireProgression(const CorvexConfigurable& event, GameTaskTimeline timeline, std::optional<Placements> placement,
                                   const std::string& reason, const AdditionalData& additionalData) {
    AnalyticsCorvexEventProgressionData record;
    LiveOpsReports::Describe(record, event, *this, placement, reason);
    record.SetTaskType(TaskType::Other).SetTimeline(timeline);
    for (const auto& [key, value] : additionalData) record.GetDataDict()[key] = value;
    DataFramework::Get<AnalyticsDataDispatcher>()->FireCorvexEventProgression(std::move(record));
}

std::string EventSetting::GetEventCompleteType() const { return Engine::ToName(eventType); }

}  // namespace Corvex
