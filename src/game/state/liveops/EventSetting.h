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

// The player's saved state for a timed event. Each event type derives its own class, which grants rewards, reacts to levels, and
// adds its progress to analytics.
class EventSetting : public ConfigurableSetting {
public:
    using AdditionalData = AnalyticsDataDispatching::AnalyticsDict;

    EventSetting(UserProgress& userProgress, std::string name, CorvexEvent::EventTypes eventType);

    CorvexEvent::EventTypes GetEventType() const { return eventType; }
    const CorvexEvent* GetRecord() const;   // null if there is no event, or if the calendar no longer contains it

    // Ends the event if it is over. Returns true if the event is still running. Also returns true while the player
    // has to wait for the next event.
    bool TryValidate();

    // Called when a level starts and when it ends, even if the event isn't running.
    //
    // If the game is killed during a level, HandleLevelQuit() isn't called. So HandleLevelStart() should save what the player
    // would lose with the level. The next start of the game calls HandleUnfinishedLevel(), which applies the loss.
    virtual void HandleLevelStart(const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) {}
    virtual void HandleLevelQuit(LeaveLevelType leaveType, const Zuzivaz::LevelContext& context, const Zuzivaz::LevelData& level) {}
    virtual void HandleUnfinishedLevel() {}

    void Activate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    void Deactivate(const CorvexConfigurable& event, Placements placement, const std::string& reason) override;
    // Only reports to analytics what the player has done in the event. `reason` is its name in analytics.
    void ReportProgress(const CorvexConfigurable& event, std::optional<Placements> placement, const std::string& reason,
                        const AdditionalData& additionalData = {});

    virtual std::string GetEventCompleteType() const;
    virtual AdditionalData GetPlayerProgressAdditionalData() const { return {}; }
    // Extra values, which are added to all analytics about the event.
    virtual AdditionalData GetProgression(const CorvexConfigurable& event) const { return {}; }

private:
    void FireProgression(const CorvexConfigurable& event, vn::analytics::event::GameTaskTimeline timeline,
                         std::optional<Placements> placement, const std::string& reason, const AdditionalData& additionalData = {});

    CorvexEvent::EventTypes eventType;
};

// An EventSetting that knows the type of its event's record.
template <class Event>
class EventSettingOf : public EventSetting {
public:
    EventSettingOf(UserProgress& userProgress, std::string name)
        : EventSetting(userProgress, std::move(name), Event::eventType) {}

    const Event* GetCurrentConfig() const { return dynamic_cast<const Event*>(GetRecord()); }

protected:
    // Casts a record to its real type. Virtual functions such as Activate() only get a reference to the base class.
    static const Event& GetOwn(const CorvexConfigurable& event) { return dynamic_cast<const Event&>(event); }
};

}  // namespace Corvex
