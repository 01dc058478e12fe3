#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "engine/core/Json.h"
#include "game/words/GoodType.h"

namespace Corvex {

struct LevelScore {
    int absoluteLevelIndex = 0;
    int score = 0;

    bool operator==(const LevelScore&) const = default;
};

// What the backend says of the state that was sent to it.
struct SyncProgressResult {
    struct Error {
        std::string code, message, stack;
    };

    bool success = false;              // it was stored
    std::int64_t createdAt = 0;        // when the account was made
    std::string filteredName;          // the player's, after a look at its words
    Error errorReason;
    Engine::Json userData;             // the backend's own copy, when it refuses
    std::map<GoodType, int> protectedGoods;
    bool shouldForceGet = false;       // the copy must be taken without asking the player
};

struct ThirdPartyLoginResult {
    bool hasThirdPartyId = false;
};

enum class ThirdPartyLoginTypes {
    None, Facebook, PlayService, GameCenter, GameCircle, SignInWithApple, SignInWithGoogle, OrbixOneTimeLinking = 1000
};

}  // namespace Corvex
