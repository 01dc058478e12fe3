#pragma once

#include <string>
#include <vector>

namespace Corvex {

struct GameConfigurationData;

struct Fault {
    std::string row;   // "contentContainer.cities.2.gates"
    std::string reason;
};

// What would close the players' way, or take their money or gold for nothing. The game keeps its last document rather than take one
// with such a fault; nor does the tool that builds it let one out, and that names what the game can live with, too.
std::vector<Fault> FindFaults(const GameConfigurationData& document);

}  // namespace Corvex
