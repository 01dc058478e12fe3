#pragma once

#include <memory>
#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/tournaments/TournamentHandler.h"

namespace Corvex {

// The tournaments, one of each kind. It steps them, follows the calendar, and shows what begins and what has ended. Each
// configuration may bring a new tournament: its number is higher than that of the one before.
class LeaderboardBehaviour : public Engine::Component, public ITournaments {
public:
    using CommandEnumerator = CommandLibrary::CommandEnumerator;

    // Each is made when somebody first asks for it. Its definition stays until a newer tournament comes: one that lacks it
    // can look again, and whoever skips the cache takes the calendar's in any case.
    TournamentHandler& GetTournament(TournamentTypes type) override { return GetTournament(type, false); }
    TournamentHandler& GetTournament(TournamentTypes type, bool replaceNullData, bool skipCache = false);
    std::vector<TournamentHandler*> GetTournaments();

    // The one that is open now, or null.
    TournamentHandler* GetActiveTournament(SharedLeagueTypes sharedLeague) override;
    std::vector<TournamentHandler*> GetActiveTournaments();
    // The one to look at: that runs, or comes next, or ended last.
    TournamentHandler& GetSuitableTournament(SharedLeagueTypes sharedLeague);

    void CheckTournaments();                 // which starts and ends the player has still to see
    CommandEnumerator ShowPusWhenAllowed();  // and shows him those

    RankingUserProfile GetMyRankingEntry() override;

    bool allowUpdate = false;                // the level map has been there

protected:
    void OnCreate() override;
    void OnUpdate() override;

private:
    void OnServerConfigurationsLoaded();
    Engine::Routine SetupFromServerConfig(bool isFirst);   // of this start
    void TakeNewTournament(const TournamentData& definition);

    void CheckEnd(TournamentHandler& tournament);
    void CheckStart(TournamentHandler& tournament);
    void OnTournamentStateChanged(TournamentHandler& tournament);
    CommandEnumerator GetPendingTournamentPUs();

    Engine::RunningRoutine setup;
    std::vector<std::unique_ptr<TournamentHandler>> tournaments;   // in the order in which they were asked for
};

}  // namespace Corvex
