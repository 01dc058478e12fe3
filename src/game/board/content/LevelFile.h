#pragma once

#include <string>
#include <string_view>

#include "game/board/content/LevelData.h"

namespace Corvex::Zuzivaz {

// Levels as text, so that people can see and draw them. A character is a cell of half a tile; each tile fills its cells
// with one, and "legend" tells what tile that is:
//
//     "legend": {"o": "Face", "e": "Face Normal", "d": "Dots1", "T": "Trunk Blue", "b": "Luggage Blue"},
//     "layers": [[
//       "oooo..",
//       "ooooee",
//       "....ee"
//     ]]
//
// Layers are listed from the ground up, and the tiles of a level follow the text: by layer, row and column. The other
// members are the fields of LevelData; "seeds" has those of each Seed in their order.
LevelData ReadLevel(std::string_view text);   // throws a JsonError that names the place
std::string WriteLevel(const LevelData& level);

LevelData LoadLevel(const std::string& name);   // of a file below assets/levels: "lisbon/01"

}  // namespace Corvex::Zuzivaz
