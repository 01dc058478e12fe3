#pragma once

#include "engine/graphics/Image.h"
#include "engine/ui/Button.h"
#include "game/foundation/commands/CommandQueue.h"
#include "game/popups/rewards/RewardedButton.h"

namespace Corvex {

class TournamentHandler;

// The tournament's button on the map, with the time that is left. It shows the one that is worth looking at, and hides
// while there is none.
class TournamentButton : public RewardedButton {
public:
    void OnPressed();

    MainScreenRewardType GetRewardType() const override { return MainScreenRewardType::BlueStar; }
    int CountRewards(const ProgressStruct& progress) const override;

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
    Engine::Handle<Engine::Image> picture, passedImage;   // what it is about, and how much of the time has gone
    CommandLibrary::CommandQueue queue;
};

}  // namespace Corvex
