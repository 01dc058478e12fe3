#pragma once

namespace Corvex {

enum class LeagueType { None = -1, Wood, Bronze, Silver, Gold, Diamond };
enum class SharedLeagueTypes { UserLeagues, UserEOC };
enum class TournamentTypes { UserBlueStar, UserFirstWins, UserEOC };

}  // namespace Corvex
