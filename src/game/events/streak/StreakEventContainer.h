#pragma once

#include "game/events/EventButton.h"

namespace Corvex {

// The streak event's button on the map. It appears when the event has been introduced to the player. It disappears when the
// player has seen that they have reached the top of the lighthouse.
class StreakEventContainer : public EventButton {
public:
    void UpdateUI() override;

    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::StreakEvent; }
    int TakeNewRewardCount(const ProgressStruct& progress) const override;

protected:
    EventSetting& GetSetting() const override;
    bool IsAvailable() const override;
    void OnCreate() override;
    void OnPressed() override;
    void OnTimeOver() override;
};

}  // namespace Corvex
