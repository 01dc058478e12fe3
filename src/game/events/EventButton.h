#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/popups/rewards/RewardedButton.h"

namespace Corvex {

class EventSetting;

// A button for a timed event, at the side of the map. It shows how much time is left. The button is only visible while the event is
// available. UpdateUI() checks this whenever the player's progress or the calendar changes.
//
// In some events, the player collects pieces by winning levels. The buttons of these events override GetRewardType() and
// TakeNewRewardCount(). The pieces then fly to the button when the player returns to the map.
class EventButton : public RewardedButton {
public:
    virtual void UpdateUI();

    MainScreenRewardType GetRewardType() const override { return {}; }
    int TakeNewRewardCount(const ProgressStruct&) const override { return 0; }

    void Describe(Engine::Fields& fields) override;

protected:
    virtual EventSetting& GetSetting() const = 0;
    virtual bool IsAvailable() const;   // by default, true while the event is active and in the calendar
    virtual void OnPressed() = 0;
    virtual void OnTimeOver();          // called each frame after the time is up, until the event has ended

    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Text> timeText;
    Engine::Handle<Engine::Image> passedImage;   // fills up as time passes
};

}  // namespace Corvex
