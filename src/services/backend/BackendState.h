#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/core/JsonRecord.h"
#include "game/words/TournamentTypes.h"
#include "services/SealedFile.h"
#include "services/clubs/ClubDeeds.h"

namespace Services {

// The backend's data about a player.
struct Account {
    struct Gift {
        std::string id;           // the same as in BackendContent::GiftPlan
        std::string redeemCode;
        bool isRedeemed = false;
    };
    // A message in the player's inbox.
    struct Letter {
        std::string id;                 // letters with the same id are only sent once
        std::string redeemCode;
        bool isRedeemed = false;
        std::int64_t deliveredAt = 0;   // in Unix milliseconds; can be in the future
        Engine::Json request;           // the entry for the inbox, in the game's format

        // Gives each field its name in the saved file. `deliveredAt` was once called "from". It keeps this name in the file,
        // because files of earlier versions must stay readable.
        template <class Fields>
        void Describe(Fields&& fields) {
            fields("id", id);
            fields("redeemCode", redeemCode);
            fields("isRedeemed", isRedeemed);
            fields("from", deliveredAt);
            fields("request", request);
        }
    };

    std::int64_t createdAt = 0;
    Engine::Json userData;        // the player's state from the last sync
    std::string lastIdentity;     // the device that synced last
    std::int64_t syncedAt = 0;
    int progressVersion = 0;   // the version of the format of `userData`
    std::map<int, int> levelScores;   // the best scores by level. Levels are counted over all cities.
    std::map<std::string, std::string> experimentGroups;   // group names by experiment
    std::vector<Gift> gifts;
    std::vector<Letter> letters;
    Engine::Json predictions;

    // A request to join a club that isn't public.
    struct Application {
        std::string id, clubId, message;
        std::int64_t at = 0, answeredAt = 0;
        bool isAccepted = false;
    };
    std::string clubId;
    bool wasRemoved = false;      // the player was kicked out of the club, but hasn't been told yet
    std::vector<Application> applications;
    // The number of levels that the player has won per day in the last weeks. The keys are days since 1970.
    std::map<std::int64_t, int> winsByDay;
    int CountWins(std::int64_t from, std::int64_t to) const;

    struct TournamentEntry {
        Corvex::TournamentTypes type = Corvex::TournamentTypes::UserBlueStar;
        int number = 0, league = 0, division = 0;
        std::vector<int> seats;   // the seats of the other players on the leaderboard: see Crowd::GetBot()
        int score = 0;
        bool isSettled = false;
    };
    int league = 0, maxLeague = 0;
    std::vector<TournamentEntry> tournaments;    // the latest ones that the player could take part in
    std::vector<std::string> wonLeaderboardIds;
};

// All data of the backend. An account's id is the identity of the device that created it. Other devices use the same
// account after the player has logged in there.
struct BackendState {
    std::map<std::string, Account> accounts;
    std::map<std::string, std::string> devices;   // account ids by device identity
    std::map<std::string, std::string> logins;    // account ids by login, for example "Facebook 1234"
    std::map<std::string, ClubDeeds> clubs;       // clubs that real players have changed
};

// Keeps the backend's state in memory. The file is only read at the start.
class BackendStore {
public:
    BackendStore();

    BackendState state;
    void Save();      // only writes the file if the state has changed
    void Discard();   // drops unsaved changes

private:
    SealedFile file;
    Engine::Json savedState;
};

}  // namespace Services
