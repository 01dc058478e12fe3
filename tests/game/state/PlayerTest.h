#pragma once

#include "game/analytics/AnalyticsSpy.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/state/Backend.h"
#include "game/state/StateTest.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"

namespace Corvex {

// A player with three cities: the first one has three gates, the other two are short.
class PlayerTest : public StateTest {
protected:
    PlayerTest();
    ~PlayerTest() override;

    void MakeHub();   // creates a new hub, as at the start of the program

    UserProgress& GetProgress() { return hub->GetProgress(); }
    LevelSetting& GetLevel(int world, int level) { return GetProgress().GetLevel({world, level}); }

    void BeginTournament(TournamentTypes type, int number);   // starts a tournament that has no end date

    static void Step(double seconds = 0.02);

    Engine::Handle<UserDataBehaviour> hub;
    std::unique_ptr<AnalyticsDataDispatching::AnalyticsSpy> analytics;
    Engine::Handle<Backend> backend;
    Engine::Handle<LeaderboardBehaviour> leaderboard;
};

}  // namespace Corvex
