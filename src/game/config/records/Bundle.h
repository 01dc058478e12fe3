#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <vector>

#include "engine/core/Record.h"
#include "game/config/segmentation/Segmentable.h"
#include "game/foundation/commands/Holders.h"
#include "game/words/GoodType.h"

namespace Corvex {

class GameConfigurationWrapper;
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
        static std::vector<GoodType> GetGoodsSelection();   // that may be in it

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
    std::map<int, WorldCollectables> collectables;   // by city; for the two above BundleContents works them out

    // Of what was granted and is still to be shown, for the counters that leave it out until then: UserConsumables::GrantUnseen.
    // All copies share this.
    std::shared_ptr<std::vector<CommandLibrary::Token>> unseen;
    void CountAsSeen() const;

    // Without goods that are used at once, which only the one in the document has.
    Bundle Copy() const;
    Bundle UpdatedGoldCopy(double goldFactor) const;   // which is not drawn by chance any more

    int operator[](GoodType type) const;
    void Set(GoodType type, int count);
    void AddGoods(const Bundle& other);
    void Clear();
    int GetNumberOfDifferentGoods() const;
    bool IsEmpty() const;

    // Goods of the selection, worth what the randomizer says; false if it says nothing.
    bool Randomize(std::span<const GoodType> goodsSelection, GameConfigurationWrapper& document, int souvenirCount);
    // Gold in place of what the player holds plenty of. Goods that are no count stay.
    Bundle& Rebalance(const ConsumablesBalancingConfig& balancing, const GameConfigurationWrapper& document,
                      const std::function<std::optional<int>(GoodType type)>& getHeld);
    void CalculateTileSetsProgressStones(const std::vector<int>& tileSetIds);
    void CalculateTileSetsProgressStones(int tileSetId) { CalculateTileSetsProgressStones(std::vector{tileSetId}); }

    PurchaseType GetPurchaseType() const;
    int GetGoldValue(double goldFactor) const { return (*this)[GoodType::Gold]; }
    int GetItemsAmount() const;                            // what the other goods are worth in gold
    int GetTotalAmount(double goldFactor) const { return GetGoldValue(goldFactor) + GetItemsAmount(); }
    double CalculateOldPrice(double goldFactor) const;     // of the same gold bought in the shop

    FIELDS(id, clubBundleId, productId, goods, immediateGoods, tileSetProgressStones, pictureIds, profileBorderSpriteIds, tileSetIds,
           randomizer, grantCityCollectables, grantGateCollectables, tilesetMinValue, tilesetMaxValue, collectables)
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
