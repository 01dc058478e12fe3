#pragma once

#include <string>
#include <vector>

#include <fmt/format.h>

#include "engine/core/JsonRecord.h"
#include "game/board/content/LevelFile.h"
#include "game/board/model/GameModel.h"

namespace Corvex::Zuzivaz {

// Builds a level from drawn layers, beginning with the lowest. Each tile takes two columns and two rows of letters. Small letters
// are tiles with faces, and "o" is a tile with a random face.
inline LevelData DrawLevel(const std::vector<std::vector<std::string>>& layers) {
    return ReadLevel(fmt::format(
        R"({{"layers": {}, "legend": {{"o": "Face", "a": "Dots1", "b": "Dots2", "c": "Dots3", "d": "Dots4", "e": "Dots5",
            "p": "FlowersPlum", "q": "FlowersBamboo", "s": "SeasonsSpring", "w": "SeasonsWinter", "y": "Bunny",
            "n": "Dots1 Normal", "u": "Dots1 Super", "f": "Dots1 Friendly", "v": "Dots1 OpaqueNormal",
            "z": "Dots1 OpaqueSuper", "X": "Block", "G": "Golden", "E": "Teddy",
            "T": "Trunk Blue", "P": "Trunk Pink", "A": "Trunk", "L": "Luggage Blue", "K": "Luggage Pink",
            "B": "Bomb", "H": "Hint", "C": "Combo", "I": "Time"}}}})",
        Engine::ToJson(layers).dump()));
}

}  // namespace Corvex::Zuzivaz
