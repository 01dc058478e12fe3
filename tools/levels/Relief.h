#pragma once

#include <vector>

#include "Picture.h"
#include "game/board/model/TileBounds.h"
#include "game/foundation/extensions/Random.h"

namespace Levels {

using Corvex::Zuzivaz::TilePosition;
using Corvex::Zuzivaz::Helper::Random;

struct Place {
    TilePosition position;
    bool isAccent = false;
};

// Adds layers of tiles to a picture, until it has about `tileCount` tiles. The layers follow the picture's outline, and
// leave accents free. They are symmetric if the picture is.
std::vector<Place> Raise(const Picture& picture, int tileCount, int maxLayers, Random& random);

}  // namespace Levels
