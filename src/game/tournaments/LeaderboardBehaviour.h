#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/tournaments/TournamentHandler.h"

namespace Corvex {

// Manages the tournaments, at most one of each type at a time. It updates them in each frame, takes new tournaments
// from the server's configuration, and opens popups when a tournament starts or ends. Each new tournament has a higher
// number than the last one of its type.
class LeaderboardBehaviour : public Engine::Component, public ITournaments {
public:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    // Returns the handler for this type, and creates it on first use. The handler keeps its data from the configuration.
    // With skipCache, it reads the data again. With replaceNullData, it only reads the data again if it has none.
    TournamentHandler& GetTournament(TournamentTypes type) override { return GetTournament(type, false); }
    TournamentHandler& GetTournament(TournamentTypes type, bool replaceNullData, bool skipCache = false);
    std::vector<TournamentHandler*> GetTournaments();

    // Returns the tournament in which the player can take part now, or null.
    TournamentHandler* GetActiveTournament(SharedLeagueTypes sharedLeague) override;
    std::vector<TournamentHandler*> GetActiveTournaments();
    // Returns the tournament to display: the running one, or else the next one, or else the last one.
    TournamentHandler& GetSuitableTournament(SharedLeagueTypes sharedLeague);
    // Returns the tournament whose ranking to display: the running one, or else the one that ended last.
    TournamentHandler& GetRankedTournament(SharedLeagueTypes sharedLeague);

    void MarkDuePopups();                 // decides which popups about starts and results are due
    CommandEnumerator ShowPusWhenAllowed();  // opens the popups that are due

    RankingUserProfile GetMyRankingEntry() override;

    bool allowUpdate = false;                // set when the level map opens for the first time

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void OnServerConfigurationsLoaded();
    // isFirst is true for the first configuration after the start of the game.
    Engine::Routine SetupFromServerConfig(bool isFirst);
    void TakeNewTournament(const TournamentData& definition);

    void CheckEnd(TournamentHandler& tournament);
    void CheckStart(TournamentHandler& tournament);
    void OnTournamentStateChanged(TournamentHandler& tournament);

    Engine::RunningRoutine setup;
    std::vector<std::unique_ptr<TournamentHandler>> tournaments;
};

}  // namespace Corvex
