#pragma once

#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/popups/rewards/RewardedButton.h"

namespace Corvex {

class TournamentHandler;

// The button on the map that opens PopupLeaderboard. It shows the remaining time, and is hidden
// if there is no tournament for the player.
class TournamentButton : public RewardedButton {
public:
    void OnPressed();

    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::BlueStar; }
    int TakeNewRewardCount(const ProgressStruct& progress) const override;

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnStart() override { AnimateButtonNoRewardsWon(); }
    void OnUpdate() override;

private:
    void OnTournamentChanged(TournamentHandler& tournament);
    void Refresh(const TournamentHandler& tournament);
    void CountDown(const TournamentHandler& tournament);

    Engine::Handle<Engine::Text> buttonText;
    Engine::Handle<Engine::Image> picture, passedImage;   // the icon, and the part of the time that has passed
    CommandLibrary::CommandQueue queue;
};

}  // namespace Corvex
