#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/graphics/Sprite.h"

namespace Corvex::Zuzivaz {

struct SouvenirAssets {
    Engine::SpriteRef silhouetteAsset, collectedAsset;   // shown before and after the player has collected the souvenir
};

// Pictures of a city's souvenirs, by index.
struct WorldAssets {
    std::vector<SouvenirAssets> souveniers;

    const SouvenirAssets& GetSouvenir(int index) const;   // if `index` is invalid, the pictures are null
    bool Valid() const { return true; }
};

WorldAssets LoadWorldAssets(const std::string& cityName);   // in the order of assets/souvenirs/CITY.json

}  // namespace Corvex::Zuzivaz
