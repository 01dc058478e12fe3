#pragma once

#include <optional>
#include <string>

#include "game/analytics/records/AnalyticsData.h"
#include "game/config/liveops/CorvexEvent.h"
#include "game/state/liveops/ConfigurableSetting.h"

namespace Corvex {

enum class LeaveLevelType;

namespace Zuzivaz {
class LevelData;
struct LevelContext;
}  // namespace Zuzivaz

// The saved state of a timed event. Each kind derives its own, which gives what the event owes, hears of levels, and tells
// analytics of its progress.
class EventSetting : public ConfigurableSetting {
public:
    using AdditionalData = AnalyticsDataDispatching::AnalyticsDict;   // of AnalyticsDataEntry

    EventSetting(UserProgress& userProgress, std::string name, CorvexEvent::EventTypes eventType);

    CorvexEvent::EventTypes GetEventType() const { return eventType; }
    const CorvexEvent* GetRecord() const;   // to which it belongs, while the calendar has it; else null

    bool TryValidate();                     // ends it if it is over, and tells whether it goes on

    // The levels that are played while it runs or not. What a lost one costs is noted at its start: a level that is killed never
    // reports its end, and is told as unfinished when the game starts again.
    virtual void HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) {}
    virtual void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) {}
    virtual void HandleUnfinishedLevel() {}

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void UpdateEventState(const CorvexConfigurable& event, std::optional<Placements> placement,
                          const std::string& reason, const AdditionalData& additionalData = {});

    virtual std::string GetEventCompleteType() const;
    virtual AdditionalData GetPlayerProgressAdditionalData() const { return {}; }
    virtual AdditionalData GetProgression(const CorvexConfigurable& event) const { return {}; }   // what its reports tell besides

private:
    void FireProgression(const CorvexConfigurable& event, vn::analytics::event::GameTaskTimeline timeline,
                         std::optional<Placements> placement, const std::string& reason, const AdditionalData& additionalData = {});

    CorvexEvent::EventTypes eventType;
};

// One that is tuned by the record of its event.
template <class Event>
class EventSettingOf : public EventSetting {
public:
    EventSettingOf(UserProgress& userProgress, std::string name)
        : EventSetting(userProgress, std::move(name), Event::eventType) {}

    const Event* GetCurrentConfig() const { return dynamic_cast<const Event*>(GetRecord()); }

protected:
    // The record with which it begins, or that it is asked about.
    static const Event& GetOwn(const CorvexConfigurable& event) { return dynamic_cast<const Event&>(event); }
};

}  // namespace Corvex
