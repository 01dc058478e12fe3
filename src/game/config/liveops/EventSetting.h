#pragma once

#include <map>
#include <optional>
#include <string>

#include "game/config/liveops/ConfigurableSetting.h"
#include "game/config/liveops/CorvexEvent.h"

namespace Corvex {

// The saved state of a timed event. Each kind derives its own, and tells analytics of its progress.
class EventSetting : public ConfigurableSetting {
public:
    using AdditionalData = std::map<std::string, Engine::Json>;

    EventSetting(UserProgress& userProgress, std::string name, CorvexEvent::EventTypes eventType);

    CorvexEvent::EventTypes GetEventType() const { return eventType; }

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void UpdateEventState(const CorvexConfigurable& event, std::optional<Placements> placement,
                          const std::string& reason, const AdditionalData& additionalData = {});

    virtual std::string GetEventCompleteType() const;
    virtual AdditionalData GetPlayerProgressAdditionalData() const { return {}; }

private:
    CorvexEvent::EventTypes eventType;
};

}  // namespace Corvex
