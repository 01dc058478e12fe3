#pragma once

#include <vector>

#include "engine/ui/Button.h"
#include "game/tournaments/mini/views/MiniTournamentRacer.h"
#include "game/tournaments/mini/views/PrizeRows.h"

namespace Corvex {

// The water of one stage: the player and the other boats on their way to the finish, and what waits there. It shows what has
// happened since it was last seen.
class MiniTournamentLeaderboard : public Engine::Component {
public:
    void OnClosePopup();

    bool playerWon = false;   // this stage, which has just ended

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void NameRacers();
    void ResetRacersPositions();
    void UpdatePlayers();
    void AnimatePositions();
    void AnimateWinStage(bool isPlayer);
    void OnGrandPrizeRewardClicked();
    Engine::Routine ShowGrandPrize();

    int stageIndex = 0;
    std::vector<Engine::Handle<MiniTournamentRacer>> cpuPlayers;
    Engine::Handle<MiniTournamentRacer> player;
    Engine::Handle<Engine::Animator> animator;
    Engine::Handle<PrizeRows> chestLane, grandRewardLane;   // the prizes of this stage and of the last one
    Engine::Handle<Engine::SceneObject> grandRewardContainer;
    Engine::Handle<Engine::Button> grandRewardButton;
    Engine::RunningRoutine grandPrize;
};

}  // namespace Corvex
