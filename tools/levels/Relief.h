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

// A picture with more tiles on it, layer by layer: about as many as wanted in all, and as high as allowed. They follow
// its outline, leave accents free, and are symmetric where it is.
std::vector<Place> Raise(const Picture& picture, int tileCount, int maxLayers, Random& random);

}  // namespace Levels
