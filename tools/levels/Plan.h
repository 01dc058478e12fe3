#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <vector>

#include "Layout.h"

namespace Levels {

struct PlannedLevel {
    std::string name;      // for example "lisbon/07"
    std::string picture;   // empty if the level was drawn by hand
    std::vector<Kind> kinds;
    std::vector<Kind> newKinds;   // kinds that players see for the first time
    std::set<Kind> knownKinds;    // all kinds that players have seen, including the new ones
    int number = 0;               // starts at 1, and counts the levels of all cities
};

struct PlannedCity {
    std::string name;       // for example "Lisbon"
    std::string fileName;   // for example "lisbon_short"
    bool isReplacement = false;
    std::vector<PlannedLevel> levels;
};

// Reads the cities in the order in which they are played. Each city has its name, a line for each level, and an empty line:
//
//     Lisbon
//     lisbon/01
//     little heart
//     bear: Teddy, Special
//
// "Lisbon_Short" replaces Lisbon for some players. Its levels are planned as if Lisbon didn't exist.
std::vector<PlannedCity> ReadPlan(const std::filesystem::path& path);

}  // namespace Levels
