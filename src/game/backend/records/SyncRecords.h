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

// The backend's answer after the game has sent the player's state.
struct SyncProgressResult {
    struct Error {
        std::string code, message, stack;
    };

    bool success = false;              // the state was saved
    std::int64_t createdAt = 0;        // when the account was created
    std::string filteredName;          // the player's new name, if the old one had bad words
    Error errorReason;
    Engine::Json userData;             // the state saved at the backend, if the backend refused the new one
    std::map<GoodType, int> protectedGoods;
    bool shouldForceGet = false;       // `userData` must be used without asking the player
};

struct ThirdPartyLoginResult {
    bool hasThirdPartyId = false;
};

enum class ThirdPartyLoginTypes {
    None, Facebook, PlayService, GameCenter, GameCircle, SignInWithApple, SignInWithGoogle, OrbixOneTimeLinking = 1000
};

}  // namespace Corvex
