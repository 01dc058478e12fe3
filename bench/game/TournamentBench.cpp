#include <benchmark/benchmark.h>

#include "Allocations.h"
#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"
#include "engine/scene/World.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/events/EventManager.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/events/MiniTournamentSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserProgress.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/tournaments/mini/MiniTournamentManager.h"

namespace Corvex {
namespace {

// Measures what tournaments and the regatta do in each frame on the map, for a player who has won many levels.
void StepTournaments(benchmark::State& state) {
    Engine::Log::SetPrinting(false);
    Engine::Files::SetDataFolder(std::filesystem::temp_directory_path() / "tournament-bench");
    Engine::World::Reset();
    Engine::Clock::Stop();
    UserProgress& progress = GetPlayer().GetProgress();
    progress.SetMaxWorld(3);
    progress.SetMaxLevel(50);
    progress.UnlockProgressUpToMaxLevel();

    const auto tournaments = DataFramework::Get<LeaderboardBehaviour>();
    for (TournamentHandler* tournament : tournaments->GetTournaments()) {
        TournamentData definition;
        definition.tournamentInfo.type = tournament->GetTournamentType();
        definition.tournamentInfo.tournament = 7 + static_cast<int>(tournament->GetTournamentType());
        tournament->UpdateTournamentData(&definition);
    }
    const auto events = DataFramework::Get<EventManager>();
    MiniTournamentSetting& race = progress.GetEvent<MiniTournamentSetting>();
    race.Reset();
    const auto regatta = events->GetEvent<MiniTournament>([](auto&) { return true; });
    events->ActivateEvent(race, *regatta, Placements::DebugMenu, "", true);
    const auto runner = DataFramework::Get<MiniTournamentManager>();
    runner->StartRace();

    const auto ask = [&] {
        for (TournamentHandler* tournament : tournaments->GetTournaments()) tournament->Update();
        benchmark::DoNotOptimize(&tournaments->GetSuitableTournament(SharedLeagueTypes::UserLeagues));
        benchmark::DoNotOptimize(race.IsActive());
        benchmark::DoNotOptimize(race.HasOpponentReachedFinish());
    };
    ask();
    Allocations allocations(state);
    for (auto _ : state) ask();
}
BENCHMARK(StepTournaments)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Corvex
