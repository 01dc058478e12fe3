#pragma once

#include <string>

#include "game/board/content/SeedIntervals.h"

namespace Corvex::Zuzivaz {

class LevelData;
struct LevelContext;

// The seed that a level is played with, and how it came to be this one.
struct SeedChoice {
    Seed seed;
    bool retryThresholdReached = false;   // enough was lost to make it easier
    float winChance = 0;                  // that it was chosen for
    std::string zeroBucketDrawn =
        "-1, -1";   // whether chance gave a board that was never won: asked first, and for this seed
    std::string targetDifficultySource = "None";

    std::string secondTargetDifficultySource = "None";
    float secondTargetDifficulty = 0;
    float winChanceChange = 0;   // by boosters, gold and welcome gifts
    bool welcomeWagonActive = false;
    bool isModified = false;   // drawn again because of that

    // The kind of the context decides.
    static SeedChoice Choose(LevelData& level, const LevelContext& context);
    static int GetRetryThreshold(const LevelData& level);   // losses; none if it is negative

    // Draws it again if the player's boosters and goods change the chance that he should have.
    void ModifyWinChance(const LevelData& level, const LevelContext& context);

    static inline bool logsDecisions = false;   // for testers
    static void Log(const std::string& reason);
    void LogDecision() const;
};

}  // namespace Corvex::Zuzivaz
