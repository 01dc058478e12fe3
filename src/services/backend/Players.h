#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "game/backend/records/ClubRecords.h"
#include "game/words/TournamentTypes.h"
#include "services/backend/BackendState.h"
#include "services/people/Fellow.h"

namespace Corvex {
class GameConfigurationWrapper;
}

namespace Services {

// Values that the backend reads from the player's synced state.
struct SyncedPlayer {
    explicit SyncedPlayer(const Account& account);

    std::string name = "Guest";   // URL-escaped, as in the saved state
    int picture = 0, border = 0;
    int maxEngagedLevel = 0;   // the highest level that the player has started, counted over all cities
    int wins = 0, wonLevels = 0, stars = 0;
    int festivalLevels = 0;   // won this week in the Lantern Festival, which follows after the last city

    int GetScore(Corvex::TournamentTypes type, int tournament) const;
    std::string GetCallName() const;   // the name that other players use in the chat; empty if the player hasn't chosen one

private:
    void Read(const Engine::Json& userData);
    void ReadFestival(const Engine::Json& userData);
    void AddLevel(const Engine::Json& savedLevel);

    std::map<std::pair<Corvex::TournamentTypes, int>, int> scores;   // by type and number of the tournament
};

// Profiles of real and invented players, as others see them.
Corvex::FacebookUserProfile MakeProfile(const Account& account, const std::string& accountId);
Corvex::FacebookUserProfile MakeProfile(const Fellow& bot, std::int64_t time);
std::string FindProfileName(const BackendState& state, const std::string& id);   // for real and invented players; empty if unknown

Corvex::GameConfigurationWrapper& GetDocument();   // the game's configuration
std::string GetCountry();                          // the country of the device
int CountCityLevels();                             // the number of levels in all cities
// The number of levels that the player has won in this week's Lantern Festival, which follows after the last city.
int CountFestivalLevels(const Fellow& bot, std::int64_t time);

}  // namespace Services
