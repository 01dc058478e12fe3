#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/popups/rewards/RewardedButton.h"

namespace Corvex {

class EventSetting;

// The button of a timed event at the side of the map, which shows how much time is left. It hides itself while there is no
// event, and comes back when the map asks it to look again.
class EventButton : public RewardedButton {
public:
    virtual void UpdateUI();

    void Describe(Engine::Fields& fields) override;

protected:
    virtual EventSetting& GetSetting() const = 0;
    virtual bool IsAvailable() const = 0;   // only while the calendar has the event
    virtual void OnPressed() = 0;
    virtual void OnTimeOver() = 0;          // each frame, until the event has ended

    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Text> timeText;
    Engine::Handle<Engine::Image> passedImage;   // how much of the time has gone
};

}  // namespace Corvex
