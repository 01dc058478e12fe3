#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/board/content/LevelData.h"

namespace Corvex::Zuzivaz {

// A city and its levels, or the levels after the last city.
struct WorldData {
    std::vector<float> difficultyCurve;   // one value for each level; only used by tools
    std::string worldName;                // name of the city in the configuration
    std::string flagName;
    std::vector<std::string> stampNames;
    std::vector<std::shared_ptr<LevelData>> levels;
    bool isEOCData = false;

    float GetCurveValue(int levelIndex) const { return levels.at(levelIndex)->curveValue; }

    // Return a line for each level that has errors.
    std::string ValidateAll() const { return ListLevelsWithoutSeeds() + ValidateHardLevels() + ValidateScores(); }
    std::string ListLevelsWithoutSeeds() const;
    std::string ValidateHardLevels() const;
    std::string ValidateScores() const;
};

// Loads a file from assets/worlds, and all levels that it names.
std::shared_ptr<WorldData> LoadWorld(const std::string& name);
int CountLevels(const std::string& worldName);   // doesn't load the levels

}  // namespace Corvex::Zuzivaz
