#pragma once

#include <optional>

#include "engine/core/Clock.h"
#include "game/backend/records/Profiles.h"
#include "game/words/TournamentTypes.h"

namespace Corvex {

// Gives the player's state access to a tournament.
class ITournament {
public:
    virtual ~ITournament() = default;
    virtual bool CanParticipate() const = 0;
    virtual bool HasData() const = 0;
    virtual Engine::UtcTime GetStartDate() const = 0;   // start of the next tournament if none is active
    virtual Engine::UtcTime GetEndDate() const = 0;
    virtual bool HasRankingInformation() const = 0;
    virtual int GetConfiguredId() const = 0;   // -1 if there is no data
    virtual int GetIdOfSavedScores() const = 0;
    virtual LeagueType GetLeague() const = 0;
    virtual std::optional<int> GetOwnRank() const = 0;
};

class ITournaments {
public:
    virtual ~ITournaments() = default;
    virtual ITournament& GetTournament(TournamentTypes type) = 0;
    virtual ITournament* GetActiveTournament(SharedLeagueTypes sharedLeague) = 0;
    virtual RankingUserProfile GetMyRankingEntry() = 0;   // the player's own entry, from the data on this device
};

}  // namespace Corvex
