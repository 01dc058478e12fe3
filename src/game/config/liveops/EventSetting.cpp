#include "game/config/liveops/EventSetting.h"

#include "engine/core/Enum.h"
#include "game/foundation/hub/ManagersToCome.h"
#include "game/state/trees/UserProgress.h"

namespace Corvex {

using namespace AnalyticsDataDispatching;

EventSetting::EventSetting(UserProgress& userProgress, std::string name, CorvexEvent::EventTypes eventType)
    : ConfigurableSetting(userProgress), eventType(eventType) {
    SetName(std::move(name));
}

void EventSetting::Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    GenerateImpressionId();
    ConfigurableSetting::Activate(event, placement, reason);
    currentConfigurableSubId.SetValue(event.GetSubId());

    const auto analytics = GetUserProgress().GetServices().analytics;
    analytics->FireCorvexEventConfigurationAssigned({event, *this, placement, reason}, AnalyticsFireMode::Instant);
    analytics->FireCorvexEventProgression({GameTaskTimeline::Start, event, *this, placement, reason},
                                          AnalyticsFireMode::Instant);
}

void EventSetting::Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) {
    if (IsConfigurableActive()) {
        GetUserProgress().GetServices().analytics->FireCorvexEventProgression(
            {GameTaskTimeline::End, event, *this, placement, reason}, AnalyticsFireMode::Instant);
    }
    ConfigurableSetting::Deactivate(event, placement, reason);
}

void EventSetting::UpdateEventState(const CorvexConfigurable& event, std::optional<Placements> placement,
                                    const std::string& reason, const AdditionalData& additionalData) {
    GetUserProgress().GetServices().analytics->FireCorvexEventProgression(
        {GameTaskTimeline::Update, event, *this, placement, reason, additionalData}, AnalyticsFireMode::Instant);
}

std::string EventSetting::GetEventCompleteType() const { return Engine::ToName(eventType); }

}  // namespace Corvex
