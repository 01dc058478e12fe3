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

// What the backend reads in the state that a player's device has sent.
struct SyncedPlayer {
    explicit SyncedPlayer(const Account& account);

    std::string name = "Guest";   // escaped, as it is kept
    int picture = 0, border = 0;
    int maxEngagedLevel = 0;   // the highest level that he has started, counted over all cities
    int wins = 0, wonLevels = 0, stars = 0, eocLevelIndex = 0;

    int GetScore(Corvex::TournamentTypes type, int tournament) const;
    std::string GetCallName() const;   // as others call him; empty if he has chosen none

private:
    void Read(const Engine::Json& userData);

    std::map<std::pair<Corvex::TournamentTypes, int>, int> scores;   // by tournament
};

// How others see a player, or one of the people.
Corvex::FacebookUserProfile MakeProfile(const Account& account, const std::string& accountId);
Corvex::FacebookUserProfile MakeProfile(const Fellow& fellow, std::int64_t time);
std::string FindProfileName(const BackendState& state, const std::string& id);   // of either

Corvex::GameConfigurationWrapper& GetDocument();   // what the backend goes by, too
std::string GetCountry();                          // in which the game is played
int CountCityLevels();                             // of all cities together
int CountLevelsBeyond(const Fellow& fellow, std::int64_t time);   // behind them, in the week that runs

}  // namespace Services
