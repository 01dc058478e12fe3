#pragma once

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "game/popups/rewards/RewardedButton.h"

namespace Corvex {

class EventSetting;

// The button of a timed event at the side of the map, which shows how much time is left. It is there while the event is
// available, and looks again with each change of his progress and each new calendar. Who counts what levels bring says so: then
// it flies to him.
class EventButton : public RewardedButton {
public:
    virtual void UpdateUI();

    MainScreenRewardType GetRewardType() const override { return {}; }
    int CountRewards(const ProgressStruct&) const override { return 0; }

    void Describe(Engine::Fields& fields) override;

protected:
    virtual EventSetting& GetSetting() const = 0;
    virtual bool IsAvailable() const;       // only while the calendar has the event
    virtual void OnPressed() = 0;
    virtual void OnTimeOver();              // each frame, until the event has ended

    void OnCreate() override;
    void OnUpdate() override;

private:
    Engine::Handle<Engine::Text> timeText;
    Engine::Handle<Engine::Image> passedImage;   // how much of the time has gone
};

}  // namespace Corvex
