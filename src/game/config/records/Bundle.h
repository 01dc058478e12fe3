#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/segmentation/Segmentable.h"
#include "game/state/GoodType.h"

namespace Corvex {

class GameConfigurationWrapper;
class UserConsumables;
struct ConsumablesBalancingConfig;

// What the game grants and sells: goods with counts, and with them progress of tile sets, pictures, tile sets and
// souvenirs. The configuration hands out copies, so that each may be drawn by chance, balanced and changed before it is
// granted.
struct Bundle {
    enum class PurchaseType { IAP, InGameCurrency, Free };

    struct WorldCollectables {
        std::map<int, int> collectables;   // by index
    };

    // Turns a budget in gold into a mix of goods.
    struct Randomizer {
        static constexpr GoodType goodsSelection[] = {
            GoodType::Gold,        GoodType::PowerUpBomb,    GoodType::PowerUpHint, GoodType::PowerUpShuffle,
            GoodType::PowerUpTime, GoodType::BoostHighlight, GoodType::PowerUpUndo, GoodType::PowerUpDart,
            GoodType::BoostBombs,  GoodType::BoostScore,     GoodType::BoostBunny,
        };

        int minValue = 0, maxValue = 0;
        int minPiggyGoldValue = 0, maxPiggyGoldValue = 0;
        int minGiftCount = 0;
        std::map<GoodType, float> goodWeights;
    };

    std::string id;
    std::string clubBundleId;
    std::string productId;
    std::map<GoodType, int> goods;
    std::set<ImmediateGoodType> immediateGoods;
    std::map<int, int> tileSetProgressStones;   // by tile set
    std::vector<int> pictureIds, profileBorderSpriteIds, tileSetIds;
    Randomizer randomizer;
    bool grantCityCollectables = false;         // all souvenirs that the city still lacks
    bool grantGateCollectables = false;         // those of its current gate
    int tilesetMinValue = 0, tilesetMaxValue = 0;
    std::map<int, WorldCollectables> collectables;   // by city
};

// Now and then gives another bundle than the one that was asked for.
struct RandomBundle : Segmentable {
    std::string bundleId;
    std::vector<std::string> bundleIds;
    std::vector<float> weights;

    const std::string& GetRandomBundleId() const;

    FIELDS_AFTER(Segmentable, bundleId, bundleIds, weights)
};

// How a pack groups its goods on screen.
struct BundlePackGoodsLayout {
    std::string layoutId;
    std::vector<GoodType> primaryGoods, secondaryGoods, tertiaryGoods, quaternaryGoods;
};

}  // namespace Corvex
