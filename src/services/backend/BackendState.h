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

// What the backend knows of a player.
struct Account {
    struct Gift {
        std::string id;           // which of those that everybody gets
        std::string redeemCode;
        bool isRedeemed = false;
    };
    struct Letter {               // from a friend
        std::string id;           // who wrote what, and on which day
        std::string redeemCode;
        bool isRedeemed = false;
        std::int64_t from = 0;    // Unix milliseconds; it doesn't arrive before
        Engine::Json request;     // as the inbox gets it
        bool hasArrived = false;  // and stays, even if the clock is put back
    };

    std::int64_t createdAt = 0;
    Engine::Json userData;        // the player's state, as a device sent it last
    std::string lastIdentity;     // of that device
    std::int64_t syncedAt = 0;
    int progressVersion = 0;      // of its game
    Engine::Json replacedData;    // what a device had that took over the state of another
    std::map<int, int> levelScores;                        // the best of each level, counted over all cities
    std::map<std::string, std::string> experimentGroups;   // by experiment
    std::vector<Gift> gifts;
    std::vector<Letter> letters;
    std::string pushToken;
    Engine::Json predictions;

    struct Application {          // to a club whose leaders decide
        std::string id, clubId, message;
        std::int64_t at = 0, answeredAt = 0;
        bool isAccepted = false;
    };
    std::string clubId;
    bool wasRemoved = false;      // from his club; he doesn't know yet
    std::vector<Application> applications;
    std::map<std::int64_t, int> winsByDay;       // since 1970: the last few weeks
    int CountWins(std::int64_t from, std::int64_t to) const;

    struct TournamentEntry {
        Corvex::TournamentTypes type = Corvex::TournamentTypes::UserBlueStar;
        int number = 0, league = 0, division = 0;
        std::vector<int> seats;   // of the people whom he meets
        int score = 0;
        bool isSettled = false;
    };
    int league = 0, maxLeague = 0;
    std::vector<TournamentEntry> tournaments;    // the last ones in which he could play
    std::vector<std::string> wonLeaderboardIds;
};

// An account bears the identity of the device that made it. Others join it by a login that both have.
struct BackendState {
    std::map<std::string, Account> accounts;
    std::map<std::string, std::string> devices;   // the account of each identity
    std::map<std::string, std::string> logins;    // and of each login: "Facebook 1234"
    std::map<std::string, std::string> arrivals;   // identities that changed their account: the former, until its game is settled
    std::map<std::string, ClubDeeds> clubs;       // of those to which players did something
};

// Keeps the state from one start to the next. Phones may share it: each request works on what lies there now.
class BackendStore {
public:
    BackendStore();

    BackendState state;
    std::shared_ptr<void> Open();   // no other phone's request runs as long as this is held
    void Save();                    // if it changed

private:
    std::filesystem::path path;
    SealedFile file;
    std::optional<std::string> known;   // as it lies there
    Engine::Json saved;
};

}  // namespace Services
