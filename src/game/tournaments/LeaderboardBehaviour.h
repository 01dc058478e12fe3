#pragma once

#include <chrono>
#include <map>

#include "engine/scene/Component.h"
#include "game/backend/records/Profiles.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/state/ports/ITournaments.h"

namespace Corvex {

class TournamentHandler : public ITournament {
public:
    bool canParticipate = false;
    int tournamentId = -1, currentId = -1;

    bool IsRunning() const { return false; }
    int GetEventId() const { return -1; }
    std::chrono::milliseconds GetRemainingTimeSpan() const { return std::chrono::milliseconds(-1); }   // negative: none runs
    bool CanParticipate() const override { return canParticipate; }
    bool HasData() const override { return tournamentId != -1; }
    bool HasRankingInformation() const override { return false; }
    int GetTournamentId() const override { return tournamentId; }
    int GetCurrentId() const override { return currentId; }
    LeagueType GetLeague() const override { return LeagueType::None; }
    int GetDivision() const { return 0; }
    std::optional<int> GetOwnRank() const override { return {}; }
    std::optional<int> GetOwnScore() const { return {}; }
};

// The tournaments are still to come: none runs.
class LeaderboardBehaviour : public Engine::Component, public ITournaments {
public:
    TournamentHandler& GetTournament(TournamentTypes type) override { return tournaments[type]; }
    TournamentHandler* GetActiveTournament(SharedLeagueTypes) override { return nullptr; }

    CommandLibrary::CommandEnumerator ShowPusWhenAllowed() { co_return; }   // results that the player hasn't seen

    RankingUserProfile GetMyRankingEntry() override;

private:
    std::map<TournamentTypes, TournamentHandler> tournaments;
};

}  // namespace Corvex
