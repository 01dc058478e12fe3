#pragma once

#include <optional>
#include <string>

#include "game/config/liveops/TournamentData.h"
#include "services/backend/Backend.h"
#include "services/tournaments/TournamentCalendar.h"

namespace Services {

// What the backend does by itself before it answers: whoever plays is put into the tournaments that run, and those that
// are over are settled once: he rises or falls, and finds his reward in the inbox.
void CatchUpWithTournaments(BackendCall& call);

// A score that a device has sent. One that comes after the end still counts, as long as its reward wasn't taken.
void CountTournamentScores(BackendCall& call);

// For each kind the tournament that runs, or else the next one, as this player meets it.
std::vector<Corvex::TournamentData> GetTournaments(const BackendCall& call);

// What each rank earns in this one: the rewards that are planned for single weeks come again and again. None: the game has
// no tournaments of this kind.
std::optional<Corvex::TournamentData> FindTournamentDefinition(const Account::TournamentEntry& entry);

std::string GetBoardId(const Account::TournamentEntry& entry);
std::string GetPrizeId(const Account::TournamentEntry& entry);   // of the letter that brings it

}  // namespace Services
