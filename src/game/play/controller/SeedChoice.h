#pragma once

#include <string>

#include "game/board/content/SeedIntervals.h"

namespace Corvex::Zuzivaz {

class LevelData;
struct LevelContext;

// The seed that a level is played with, and the reasons why this seed was chosen.
struct SeedChoice {
    Seed seed;
    bool retryThresholdReached = false;   // the player has lost often enough to get an easier board
    float wantedWinChance = 0;            // how likely the player should be to win, without winChanceChange
    // Results of two random draws that can select a board that was never won in tests: "1" if they did, otherwise "0". The first
    // draw affects wantedWinChance, the second baseWinChance. "-1, -1" if there were no draws.
    std::string zeroBucketDraws = "-1, -1";
    std::string wantedWinChanceSource = "None";

    // The win chance that `seed` was chosen for, without winChanceChange. It can differ from wantedWinChance, because LevelData
    // determines the win chance twice, with new random draws.
    std::string baseWinChanceSource = "None";
    float baseWinChance = 0;
    float winChanceChange = 0;   // sum of the changes by boosters, by the player's gold and by WelcomeWagonManager
    bool welcomeWagonActive = false;
    bool isModifiable = false;   // true if ConsiderBoostersAndGold() was allowed to replace the seed, even if it didn't

    // Chooses a seed. The type of `context` decides how.
    static SeedChoice Choose(LevelData& level, const LevelContext& context);
    // Number of lost attempts after which the level gets easier. If the number is negative, the level never gets easier.
    static int GetRetryThreshold(const LevelData& level);

    // Chooses another seed if boosters, the player's gold or WelcomeWagonManager change the chance to win.
    void ConsiderBoostersAndGold(const LevelData& level, const LevelContext& context);

    static inline bool logsDecisions = false;   // can be turned on in the debug menu
    static void Log(const std::string& reason);
    void LogDecision() const;
};

}  // namespace Corvex::Zuzivaz
