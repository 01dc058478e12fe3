#pragma once

#include <optional>
#include <string>

#include "game/config/liveops/TournamentData.h"
#include "services/backend/Backend.h"
#include "services/tournaments/TournamentCalendar.h"

namespace Services {

// Enters the player into running tournaments, and settles finished ones: the player may get into another league, and finds
// the reward in the inbox.
void CatchUpWithTournaments(BackendCall& call);

// Counts the scores that a device has sent. Scores that arrive after the end of a tournament also count, unless the player
// has already taken the reward.
void CountTournamentScores(BackendCall& call);

// Returns the running or next tournament of each type, with the data for this player.
std::vector<Corvex::TournamentData> GetTournaments(const BackendCall& call);

// Returns the rewards for each rank. The result is empty if the configuration has no tournaments of this type. The rewards
// differ from week to week, and are repeated after some weeks.
std::optional<Corvex::TournamentData> FindTournamentDefinition(const Account::TournamentEntry& entry);

std::string GetBoardId(const Account::TournamentEntry& entry);
std::string GetPrizeId(const Account::TournamentEntry& entry);   // the id of the letter that brings the prize

}  // namespace Services
