#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "engine/core/JsonRecord.h"
#include "services/SealedFile.h"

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
    };

    std::int64_t createdAt = 0;
    Engine::Json userData;        // the player's state, as a device sent it last
    std::string lastIdentity;     // of that device
    int progressVersion = 0;      // of its game
    Engine::Json replacedData;    // what a device had that took over the state of another
    std::map<int, int> levelScores;                        // the best of each level, counted over all cities
    std::map<std::string, std::string> experimentGroups;   // by experiment
    std::vector<Gift> gifts;
    std::vector<Letter> letters;
    std::string pushToken;
    Engine::Json predictions;
};

// An account bears the identity of the device that made it. Others join it by a login that both have.
struct BackendState {
    std::map<std::string, Account> accounts;
    std::map<std::string, std::string> devices;   // the account of each identity
    std::map<std::string, std::string> logins;    // and of each login: "Facebook 1234"
};

// Keeps the state from one start to the next.
class BackendStore {
public:
    BackendStore();

    BackendState state;
    void Save();   // if it changed

private:
    SealedFile file;
    Engine::Json saved;
};

}  // namespace Services
