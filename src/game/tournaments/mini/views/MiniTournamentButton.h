#pragma once

#include "game/events/EventButton.h"

namespace Corvex {

// The button for the boat race on the map. An arrow shows whether the player is ahead.
class MiniTournamentButton : public EventButton {
public:
    void UpdateUI() override;

    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::MiniTournament; }
    int TakeNewRewardCount(const ProgressStruct& progress) const override;

    void Describe(Engine::Fields& fields) override;

protected:
    EventSetting& GetSetting() const override;
    bool IsAvailable() const override;
    void OnCreate() override;
    void OnUpdate() override;
    void OnPressed() override;
    void OnTimeOver() override;

private:
    Engine::Handle<Engine::SceneObject> arrowUp, arrowDown;
};

}  // namespace Corvex
