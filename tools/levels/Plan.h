#pragma once

#include <filesystem>
#include <set>
#include <string>
#include <vector>

#include "Layout.h"

namespace Levels {

struct PlannedLevel {
    std::string name;      // "lisbon/07"
    std::string picture;   // none: the level is there already, drawn by hand
    std::vector<Kind> kinds;
    std::vector<Kind> newKinds;   // that the player has never met
    std::set<Kind> knownKinds;    // these among them
    int number = 0;               // over all cities, from 1
};

struct PlannedCity {
    std::string name;       // "Lisbon"
    std::string fileName;   // "lisbon_short"
    bool isReplacement = false;
    std::vector<PlannedLevel> levels;
};

// Cities in the order in which they are played. A name, then a line for each level, and an empty line:
//
//     Lisbon
//     lisbon/01
//     little heart
//     bear: Teddy, Special
//
// "Lisbon_Short" takes the place of Lisbon for some players: they know what those know who come to Lisbon.
std::vector<PlannedCity> ReadPlan(const std::filesystem::path& path);

}  // namespace Levels
