#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/board/content/LevelData.h"

namespace Corvex::Zuzivaz {

// A city and its levels, or what comes after the last city.
struct WorldData {
    std::vector<float> difficultyCurve;   // by level, for the tools
    std::string worldName;                // by which the configuration knows it
    std::string flagName;
    std::vector<std::string> stampNames;
    std::vector<std::shared_ptr<LevelData>> levels;
    bool isEOCData = false;

    float GetCurveValue(int levelIndex) const { return levels.at(levelIndex)->curveValue; }

    // A line for each level that isn't ready to be played.
    std::string ValidateAll() const { return ValidateSamples() + ValidateHardLevels() + ValidateScores(); }
    std::string ValidateSamples() const;
    std::string ValidateHardLevels() const;
    std::string ValidateScores() const;
};

// Of a file below assets/worlds, which names the levels.
std::shared_ptr<WorldData> LoadWorld(const std::string& name);
int CountLevels(const std::string& worldName);   // without loading them

}  // namespace Corvex::Zuzivaz
