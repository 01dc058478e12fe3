#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Sprite.h"

namespace Corvex::Zuzivaz {

struct SouvenirAssets {
    Engine::SpriteRef silhouetteAsset, collectedAsset;   // until it is collected, and afterwards
};

// The pictures of a city's souvenirs, by their index.
struct WorldAssets {
    std::vector<SouvenirAssets> souveniers;

    const SouvenirAssets& GetSouvenier(int index) const;   // without pictures if there is none
    bool Valid() const { return true; }
};

WorldAssets LoadWorldAssets(const std::string& cityName);   // in the order of assets/souvenirs/CITY.json

}  // namespace Corvex::Zuzivaz
