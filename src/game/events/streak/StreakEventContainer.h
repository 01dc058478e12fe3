#pragma once

#include "game/events/EventButton.h"

namespace Corvex {

// The streak event's button on the map. It comes with the event's introduction, and goes once the player has
// seen himself on top.
class StreakEventContainer : public EventButton {
public:
    void UpdateUI() override;

    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::StreakEvent; }
    int CountRewards(const ProgressStruct& progress) const override;

protected:
    EventSetting& GetSetting() const override;
    bool IsAvailable() const override;
    void OnCreate() override;
    void OnPressed() override;
    void OnTimeOver() override;
};

}  // namespace Corvex
