#pragma once

#include <vector>

#include "engine/ui/Button.h"
#include "game/tournaments/mini/views/MiniTournamentRacer.h"
#include "game/tournaments/mini/views/PrizeRows.h"

namespace Corvex {

// Shows one stage of the race, with its boats, finish and prizes. Animates everything that has
// happened since the player last saw the race.
class MiniTournamentLeaderboard : public Engine::Component {
public:
    void OnClosePopup();

    bool hasPlayerJustWon = false;   // true if the player has just won this stage

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnUpdate() override;

private:
    void NameRacers();
    void SetRaceLength(int winsToFinish);
    void PlaceRacersAsLastSeen();
    void ReadWins();
    void AnimatePositions();
    void AnimateWinStage(bool isPlayer);
    void OnGrandPrizeRewardClicked();
    Engine::Routine ShowGrandPrize();

    int stageIndex = 0;
    std::vector<Engine::Handle<MiniTournamentRacer>> cpuPlayers;
    Engine::Handle<MiniTournamentRacer> player;
    Engine::Handle<Engine::Animator> animator;
    Engine::Handle<PrizeRows> chestLane, grandRewardLane;   // the prize of this stage, and the grand prize of the last stage
    Engine::Handle<Engine::SceneObject> grandRewardContainer;
    Engine::Handle<Engine::Button> grandRewardButton;
    Engine::RunningRoutine grandPrize;
};

}  // namespace Corvex
