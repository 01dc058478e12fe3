#pragma once

#include <string>
#include <vector>

namespace Corvex {

struct GameConfigurationData;

struct Fault {
    std::string row;   // for example "contentContainer.cities.2.gates"
    std::string reason;
};

// Finds mistakes that would stop the players' progress, or take their money or gold for nothing. The game rejects a
// document with such mistakes and keeps the previous one. The tool that builds the document rejects it, too, and also
// reports mistakes that the game can handle.
std::vector<Fault> FindFaults(const GameConfigurationData& document);

}  // namespace Corvex
