#pragma once

#include <string>
#include <string_view>

#include "game/board/content/LevelData.h"

namespace Corvex::Zuzivaz {

// Levels are text files, so that people can read and draw them. "layers" contains a drawing of each layer, from the ground up. In
// these drawings, an ordinary tile is a block of 2 × 2 equal characters, and a dot is an empty place. "legend" describes the tile
// for each character:
//
//     "legend": {"o": "Face", "e": "Face Normal", "d": "Dots1", "T": "Trunk Blue", "b": "Luggage Blue"},
//     "layers": [[
//       "oooo..",
//       "ooooee",
//       "....ee"
//     ]]
//
// "seeds" contains an array for each Seed, with the values of its fields in the order of their declaration. All other members are
// fields of LevelData.
//
// The tiles in LevelData are sorted by layer, row and column.
LevelData ReadLevel(std::string_view text);   // throws a JsonError if the text is invalid
std::string WriteLevel(const LevelData& level);

LevelData LoadLevel(const std::string& name);   // loads a file from assets/levels, for example "lisbon/01"

}  // namespace Corvex::Zuzivaz
